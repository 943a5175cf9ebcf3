import MarkdownIt from 'markdown-it'

/** HTML tags are shown as text, and single line breaks are kept. A picture becomes a link: loading it could carry words of the text away. */
const parser = new MarkdownIt({ html: false, breaks: true }).disable('image')
parser.validateLink = (address) => /^(https?|mailto|tel):/i.test(address.trim())

// By the rules of Markdown, "**结论：**可以" and "**金额：**100元" need a blank behind their bold words, which Chinese texts do not have.
const { scanDelims } = parser.inline.State.prototype
parser.inline.State.prototype.scanDelims = function (start, canSplitWord) {
  const found = scanDelims.call(this, start, canSplitWord)
  // "_" fills blanks, as in "2027年__月__日", and a single "*" multiplies or hides a name, as in "本金*（1+利率）*年数" and "张*、王*".
  if (!canSplitWord || found.length === 1) return found
  const [before = ' ', after = ' '] = [this.src[start - 1], this.src[start + found.length]]
  const isWord = (sign: string) => /[\p{L}\p{N}]/u.test(sign)
  return {
    ...found,
    can_open: found.can_open || (isWord(before) && /[^\s，。、；：]/.test(after)),
    can_close: found.can_close || (isWord(after) && /\S/.test(before)),
  }
}

/** Safe HTML for a text from any source, one for each paragraph, list or table. */
export function markdownBlocks(text: string): string[] {
  const environment = {}
  const tokens = parser.parse(text, environment)
  const ends = tokens.flatMap(({ level, nesting }, at) => (level === 0 && nesting !== 1 ? [at + 1] : []))
  return ends.map((end, at) => parser.renderer.render(tokens.slice(ends[at - 1] ?? 0, end), parser.options, environment))
}
