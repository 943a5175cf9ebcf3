import MarkdownIt from 'markdown-it'

/** HTML tags are shown as text, and single line breaks are kept. A picture becomes a link: loading it could carry words of the text away. */
const parser = new MarkdownIt({ html: false, breaks: true }).disable('image')
parser.validateLink = (address) => /^(https?|mailto|tel):/i.test(address.trim())

/** Safe HTML for a text from any source, one for each paragraph, list or table. */
export function markdownBlocks(text: string): string[] {
  const environment = {}
  const tokens = parser.parse(text, environment)
  const ends = tokens.flatMap(({ level, nesting }, at) => (level === 0 && nesting !== 1 ? [at + 1] : []))
  return ends.map((end, at) => parser.renderer.render(tokens.slice(ends[at - 1] ?? 0, end), parser.options, environment))
}
