/** How a request stands: a draft, under review, refused, passed. */
export const approvalColours: Record<number, 'blue' | 'amber' | 'red' | 'green'> = { 0: 'blue', 1: 'amber', '-1': 'red', 2: 'green' }

/** As the menus of the lists offer them. */
export const approvalStates = [
  { value: '0', label: '待提交' },
  { value: '1', label: '审核中' },
  { value: '2', label: '已通过' },
  { value: '-1', label: '不通过' },
]
