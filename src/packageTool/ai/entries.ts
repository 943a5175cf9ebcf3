interface ScheduleCard {
  rcode: string
  title: string
  htime: string
  content: string
}
interface CaseCard {
  id: number
  case_code: string
  case_name: string
  type_text: string
}

/** One question with its answer, as the server keeps it. */
export interface StoredEntry {
  id: number | string
  /** The id that the app gave the question. */
  chat_id: string
  /** 1 words alone, 2 with the schedule item that was made, 3 with the case that was found. */
  type: 1 | 2 | 3
  content: string
  file_content?: string
  /** 1 waits for its answer, 2 answered. */
  status: 1 | 2
  /** The answer, or the JSON text of a card; `msg` then has the words beside it. */
  result: string
  msg: string
  think_result: string
  think_end?: boolean
  /** "1" helpful, "2" not. */
  is_useful?: string | number
  created_at: string
}

/** An entry as the screen shows it. */
export interface ChatEntry extends Pick<StoredEntry, 'id' | 'chat_id' | 'content' | 'status' | 'think_result' | 'think_end' | 'is_useful'> {
  /** The question came with files. */
  hasFiles: boolean
  result: string
  schedule?: ScheduleCard
  foundCase?: CaseCard
}

function parseCard(text: string): object | undefined {
  try {
    const card: unknown = JSON.parse(text)
    return typeof card === 'object' && card ? card : undefined
  } catch {
    return undefined
  }
}

export function toChatEntry({ type, result, msg, file_content, ...entry }: StoredEntry): ChatEntry {
  const card = type !== 1 && entry.status === 2 ? parseCard(result) : undefined
  return {
    ...entry,
    hasFiles: !!file_content,
    result: type === 1 ? result : msg,
    schedule: type === 2 ? (card as ScheduleCard) : undefined,
    foundCase: type === 3 ? (card as CaseCard) : undefined,
  }
}
