import MarkdownIt from 'markdown-it'

/** Tags in the text stay text, and a single line break is one. */
const markdown = new MarkdownIt({ html: false, breaks: true })
markdown.validateLink = (address) => /^(https?|mailto|tel):/i.test(address.trim())

/** HTML of a text that may come from anybody. */
export const markdownHtml = (text: string): string => markdown.render(text)
