import { expect, it } from 'vitest'
import { markdownBlocks } from './markdown'

it.each([
  ['**开庭**\n下午', '<p><strong>开庭</strong><br>\n下午</p>\n'],
  [
    '**结论：**可以。依据**《民法典》**，2027年__月__日',
    '<p><strong>结论：</strong>可以。依据<strong>《民法典》</strong>，2027年__月__日</p>\n',
  ],
  ['**金额：**100元', '<p><strong>金额：</strong>100元</p>\n'],
  ['张*、王*，本金*（1+利率）*年数', '<p>张*、王*，本金*（1+利率）*年数</p>\n'],
  ['李**、赵**，', '<p>李**、赵**，</p>\n'],
  ['<img src=x onerror=alert(1)>', '<p>&lt;img src=x onerror=alert(1)&gt;</p>\n'],
  ['[法院](https://court.example/a?b=1)', '<p><a href="https://court.example/a?b=1">法院</a></p>\n'],
  ['![图](https://court.example/a?b=1)', '<p>!<a href="https://court.example/a?b=1">图</a></p>\n'],
  ['[电话](tel:12368)', '<p><a href="tel:12368">电话</a></p>\n'],
  ...['javascript:alert(1)', 'JaVaScRiPt&#58;alert(1)', 'data:text/html,x', 'intent://x', '#/pages/me/index', '//court.example'].map(
    (address) => [`[x](${address})`, expect.not.stringContaining('<a')],
  ),
])('renders only safe HTML: %s', (text, html) => expect(markdownBlocks(text).join('')).toEqual(html))
