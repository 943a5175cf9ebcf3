import MarkdownIt from 'markdown-it'

/** HTML tags are shown as text, and single line breaks are kept. */
const parser = new MarkdownIt({ html: false, breaks: true })
parser.validateLink = (address) => /^(https?|mailto|tel):/i.test(address.trim())

/** Safe HTML for a text from any source. */
export const markdownHtml = (text: string): string => parser.render(text)
