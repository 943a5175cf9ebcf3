// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest'
import { type App, createApp, effectScope, h, nextTick } from 'vue'
import type { Envelope } from '@/api'
import { dropRequest } from '@/api/answers/droppedRequests'
import { isQuiet } from '@/api/sending/quiet'
import { PAGE, Page } from '@/container/page'
import Loaded from './Loaded.vue'
import { useLatest } from './latest'

let app: App | undefined
afterEach(() => app?.unmount())

test('an empty list is shown as empty only after an answer, and before that as loading or failed', async () => {
  const answers: ((answer: Envelope<string[]> | Promise<never>) => void)[] = []
  const box = document.createElement('div')
  app = createApp({
    setup() {
      const names = useLatest(() => new Promise<Envelope<string[]>>((resolve) => answers.push(resolve)))
      void names.load()
      return () => h(Loaded<string[]>, { of: names, none: '暂无当事人' }, { default: ({ data }: { data: string[] }) => data.join() })
    },
  })
  app.component('AppIcon', () => null)
  app.provide(PAGE, new Page(1, 'x', { title: '', load: async () => ({ default: {} }) }, {})).mount(box)
  const expectText = async (text: string) => {
    await new Promise((resolve) => setTimeout(resolve))
    await nextTick()
    expect([box.textContent, !!box.querySelector('.van-loading')]).toEqual([text, !text])
  }
  const askAgain = () => box.querySelector('button')!.click()
  const answerWith = (code: number, data: string[] = []) => answers.at(-1)!({ code, msg: '', data })

  await expectText('')
  answerWith(1)
  await expectText('加载失败，下拉重试')
  askAgain()
  answers.at(-1)!(Promise.reject(new Error('offline')))
  await expectText('加载失败，下拉重试')
  askAgain()
  void dropRequest()
  await expectText('加载失败，下拉重试')
  askAgain()
  answerWith(0)
  await expectText('暂无当事人')
  expect(answers).toHaveLength(4)
})

test('shows no loading indicator while the same data stay on the screen, but does after they were cleared', async () => {
  const quiet: boolean[] = []
  const scope = effectScope()
  const { data, load } = scope.run(() =>
    useLatest(async (type: number) => {
      quiet.push(isQuiet())
      return { code: 0, msg: '', data: [type] }
    }),
  )!
  await load(1)
  await load(1)
  data.value = undefined
  await load(1)
  await load(2)
  scope.stop()
  expect(quiet).toEqual([false, true, false, false])
})
