type Colour = 'blue' | 'amber' | 'red' | 'green'

/** How a request stands: a draft, under review, refused, passed. */
export const approvalColours: Record<number, Colour> = { 0: 'blue', 1: 'amber', '-1': 'red', 2: 'green' }

/** The options for the menus of the lists. */
export const approvalStates = [
  { value: '0', label: '待提交' },
  { value: '1', label: '审核中' },
  { value: '2', label: '已通过' },
  { value: '-1', label: '不通过' },
]

/** The colour of a state of which only the label is known. */
export const colourOfLabel = (stateLabel: string): Colour | undefined =>
  approvalColours[Number(approvalStates.find(({ label }) => label === stateLabel)?.value)]
