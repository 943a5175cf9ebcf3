import { expect, test } from 'vitest'
import { viewerFiles } from './viewer.ts'

test.each(['pdf', 'pdf.worker'])('phones before iOS 16.4 can read the script %s', async (name) => {
  const answer = await viewerFiles().request(`/viewer/5/pdfjs-dist/legacy/build/${name}.min.mjs`)
  const script = await answer.text()
  expect(script).toContain('static _=')
  expect(script).not.toMatch(/static\s*\{/)
})
