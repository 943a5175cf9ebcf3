import { contract } from '../../src/api/groups/contract.ts'
import { matterKinds } from '../../src/domain/matters/matters.ts'
import { answers, clients, told } from '../call.ts'
import { bindFiles } from '../files/access.ts'
import { removeFilesOf } from '../files/files.ts'
import { matterOf, type Opened } from '../matters/access/door.ts'
import {
  contractFields,
  contractForm,
  contractOf,
  contracts,
  contractsOf,
  picturesOf,
  projectsOfClient,
} from '../matters/handling/contracts.ts'
import { logged } from '../matters/log/log.ts'
import { whole } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { randomCode } from '../storage/secrets.ts'

const need = ({ type, rights }: Opened, verb: 'add' | 'edit' | 'del') => rights.need(`${verb}${matterKinds[type].right}Contract`)

export default answers(contract, {
  list: clients(contractsOf),
  create: (call) => ({ project_arr: projectsOfClient(call, matterOf(call, 3, call.data.cl_id ?? '')) }),
  edit: contractForm,
  save: {
    create(call) {
      const { cl_id, pr_id } = call.data
      const linktype = whole(cl_id) ? 3 : whole(pr_id) ? 2 : refuse('请选择项目或客户')
      const opened = matterOf(call, linktype, linktype === 3 ? cl_id : pr_id)
      need(opened, 'add')
      const stored = contracts.insert({
        status: 1,
        ...contractFields(call, opened),
        linktype,
        linkid: opened.matter.id,
        code: randomCode(),
      })
      bindFiles(call.user, call.data.file_tem_ids, picturesOf(stored))
      logged(call, opened, '添加了合同', stored.title)
      return told('保存成功', { id: stored.id })
    },
    update(call) {
      const opened = contractOf(call)
      const { record } = opened
      need(opened, 'edit')
      contracts.update(record.id, contractFields(call, opened, record))
      bindFiles(call.user, call.data.file_tem_ids, picturesOf(record))
      logged(call, opened, '修改了合同', contracts.get(record.id)!.title)
      return told('保存成功')
    },
  },
  deleted(call) {
    const opened = contractOf(call)
    need(opened, 'del')
    removeFilesOf('casefile', picturesOf(opened.record).linktype, 'SELECT ?', [opened.record.id])
    contracts.remove({ id: opened.record.id })
    logged(call, opened, '删除了合同', opened.record.title)
    return told('删除成功')
  },
})
