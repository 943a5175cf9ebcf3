export async function openDocument(address: string, name: string) {
  const answer = await fetch(address)
  if (!answer.ok) throw new Error('下载失败')
  const link = Object.assign(document.createElement('a'), { href: URL.createObjectURL(await answer.blob()), download: name })
  link.click()
}
