import { contract } from '../../src/api/groups/contract.ts'
import { matterKinds } from '../../src/domain/matters/matters.ts'
import { defineRoutes, forClients, withMessage } from '../call.ts'
import { bindFiles } from '../files/access.ts'
import { removeFilesOf } from '../files/files.ts'
import { matterOf, type OpenedMatter } from '../matters/access/door.ts'
import {
  contractForm,
  contractOf,
  contracts,
  contractsOf,
  picturesOf,
  projectsOfClient,
  readContractFields,
} from '../matters/handling/contracts.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { randomCode } from '../storage/secrets.ts'

const needContractRight = ({ type, rights }: OpenedMatter, verb: 'add' | 'edit' | 'del') =>
  rights.need(`${verb}${matterKinds[type].rightNoun}Contract`)

export default defineRoutes(contract, {
  list: forClients(contractsOf),
  create: (call) => ({ project_arr: projectsOfClient(call, matterOf(call, 3, call.data.cl_id ?? '')) }),
  edit: contractForm,
  save: {
    create(call) {
      const { cl_id, pr_id } = call.data
      const linktype = readInteger(cl_id) ? 3 : readInteger(pr_id) ? 2 : refuse('请选择项目或客户')
      const opened = matterOf(call, linktype, linktype === 3 ? cl_id : pr_id)
      needContractRight(opened, 'add')
      const newContract = contracts.insert({
        status: 1,
        ...readContractFields(call, opened),
        linktype,
        linkid: opened.matter.id,
        code: randomCode(),
      })
      bindFiles(call.user, call.data.file_tem_ids, picturesOf(newContract))
      logMatterActivity(call, opened, '添加了合同', newContract.title)
      return withMessage('保存成功', { id: newContract.id })
    },
    update(call) {
      const opened = contractOf(call)
      const { record } = opened
      needContractRight(opened, 'edit')
      contracts.update(record.id, readContractFields(call, opened, record))
      bindFiles(call.user, call.data.file_tem_ids, picturesOf(record))
      logMatterActivity(call, opened, '修改了合同', contracts.get(record.id)!.title)
      return withMessage('保存成功')
    },
  },
  deleted(call) {
    const opened = contractOf(call)
    needContractRight(opened, 'del')
    removeFilesOf('casefile', picturesOf(opened.record).linktype, 'SELECT ?', [opened.record.id])
    contracts.remove({ id: opened.record.id })
    logMatterActivity(call, opened, '删除了合同', opened.record.title)
    return withMessage('删除成功')
  },
})
