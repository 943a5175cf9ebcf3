import { linkedOptions } from './fields/trees'

/** A kind of project; the first level may have a second one. */
export interface ProjectType {
  id: number
  title: string
  children?: { id: number; title: string }[]
}

export const typeOptions = (tree: ProjectType[]) =>
  linkedOptions(
    tree.map(({ id, title, children }) => ({
      text: title,
      value: id,
      children: children?.map((it) => ({ text: it.title, value: it.id })),
    })),
  )

export const projectStates = [
  { value: '1', label: '进行中' },
  { value: '2', label: '已结束' },
]
