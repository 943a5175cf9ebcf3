/** Project types and client industries: two levels, the second one optional. */
interface Node {
  id: number
  title: string
  children?: { id: number; title: string }[]
}
const node = (id: number, title: string, ...children: string[]): Node => ({
  id,
  title,
  ...(children.length && { children: children.map((name, at) => ({ id: id + at + 1, title: name })) }),
})

export const projectTypes = [
  node(300, '法律顾问', '常年法律顾问', '专项法律顾问'),
  node(310, '专项服务', '专项法律服务', '尽职调查', '股权激励', '合规体系建设', '并购重组'),
  node(320, '文书与咨询', '合同审查', '法律意见书', '律师函'),
  node(330, '其他'),
]
export const industries = [
  node(100, '制造业', '食品制造', '家具制造', '电子设备', '汽车制造', '医药制造'),
  node(110, '批发和零售业', '批发', '零售', '电子商务'),
  node(120, '信息技术', '软件开发', '信息服务', '通信'),
  node(130, '房地产业', '开发经营', '物业管理'),
  node(140, '交通运输', '道路运输', '仓储物流'),
  node(150, '住宿和餐饮业'),
  node(160, '金融业', '银行', '保险', '投资'),
  node(170, '其他'),
]

/** Ids and titles from the first level down to the entry; undefined for an unknown id. */
export function pathTo(tree: Node[], id: number): { ids: number[]; titles: string[] } | undefined {
  for (const top of tree) {
    if (top.id === id) return { ids: [id], titles: [top.title] }
    const child = top.children?.find((it) => it.id === id)
    if (child) return { ids: [top.id, id], titles: [top.title, child.title] }
  }
  return undefined
}
/** The id of an entry by its own name. */
export const idOf = (tree: Node[], title: string) =>
  tree.flatMap((top) => [top, ...(top.children ?? [])]).find((it) => it.title === title)?.id ?? 0
