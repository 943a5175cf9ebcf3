export type PictureSource = 'camera' | 'album'
export async function pickPictures({ source, several }: { source?: PictureSource; several?: boolean } = {}): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*', multiple: !!several })
  if (source === 'camera') input.capture = 'environment'
  input.click()
  return new Promise((resolve) => {
    input.onchange = () => resolve([...(input.files ?? [])])
    input.oncancel = () => resolve([])
  })
}
export const pickPicture = async () => (await pickPictures())[0]
