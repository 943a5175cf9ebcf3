/** The word that the workbench hands to the matter lists. It counts until the user searches anew or looks at another kind. */
export const workbenchKeyword = () => (localStorage.getItem('pages') === 'work' && localStorage.getItem('keyword')) || ''

export function forgetWorkbenchKeyword() {
  localStorage.removeItem('pages')
  localStorage.removeItem('keyword')
}
