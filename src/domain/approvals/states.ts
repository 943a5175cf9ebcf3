/** How a request stands: a draft, under review, refused, passed. */
export const approvalColours: Record<number, 'blue' | 'amber' | 'red' | 'green'> = { 0: 'blue', 1: 'amber', '-1': 'red', 2: 'green' }
