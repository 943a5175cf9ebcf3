/** A province with its cities, or a city. The numbers are the national division codes. */
export interface Region {
  id: number
  shortName: string
  pid: number
  children?: Region[]
}

/** China's provinces and cities; the table loads when it is first needed. */
export const regionTree = async (): Promise<Region[]> => (await import('./region-tree.json')).default
