import MarkdownIt from 'markdown-it'

/** HTML tags are shown as text, and single line breaks are kept. */
const markdown = new MarkdownIt({ html: false, breaks: true })
markdown.validateLink = (address) => /^(https?|mailto|tel):/i.test(address.trim())

/** Safe HTML for a text from any source. */
export const markdownHtml = (text: string): string => markdown.render(text)
