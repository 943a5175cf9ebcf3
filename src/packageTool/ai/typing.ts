import { ref } from 'vue'
import type { ChatEntry } from './entries'

/** Milliseconds for each character. */
const CHARACTER_TIME = 50

type Texts = Pick<ChatEntry, 'result' | 'think_result'>

/** Types texts into answers character by character, one after the other. */
export function useTyping(scrollDown: () => void) {
  const isTyping = ref(false)
  let queue: { entry: ChatEntry; texts: Texts }[] = []
  /** Counts the interruptions. Typing stops when the number changes. */
  let interruptions = 0

  async function typeText(entry: ChatEntry, field: keyof Texts, text: string) {
    const countBefore = interruptions
    const start = performance.now()
    const base = entry[field]
    if (text && !base) scrollDown()
    for (let length = 0; length < text.length && countBefore === interruptions; ) {
      length = Math.floor((performance.now() - start) / CHARACTER_TIME) + 1
      entry[field] = base + text.slice(0, length)
      await new Promise((resolve) => setTimeout(resolve, CHARACTER_TIME))
    }
  }

  async function typeQueue() {
    const countBefore = interruptions
    isTyping.value = true
    for (let next = queue.shift(); next; next = queue.shift()) {
      const { entry, texts } = next
      if (entry.result || (texts.result && !texts.think_result)) entry.think_end = true
      await Promise.all([typeText(entry, 'result', texts.result), typeText(entry, 'think_result', texts.think_result)])
      if (countBefore !== interruptions) return
    }
    isTyping.value = false
  }

  return {
    isTyping,
    typeTexts(entry: ChatEntry, texts: Texts) {
      queue.push({ entry, texts })
      if (!isTyping.value) void typeQueue()
    },
    /** Puts a full stop behind the last text, if it has not begun to appear. */
    endSentence() {
      const last = queue.at(-1)?.texts
      const text = last?.result.trim()
      // It would spoil the end of a code block or a table.
      if (last && text && !/[。！？!?`|]$/.test(text)) last.result = `${text}。`
    },
    stopTyping() {
      interruptions++
      queue = []
      isTyping.value = false
    },
  }
}
