import { expect, it, vi } from 'vitest'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import type { VisitListItem } from '@/qvapp-vrz/util/api/visitRecords'
import { useVisitTags } from './useVisitTags'

vi.mock('@/platform/dialogs')
const visit = (cusId: string) => ({ cusId, visitId: cusId }) as VisitListItem

it('shows the tags of the customer that was tapped last', async () => {
  const answers: Record<string, () => void> = {}
  answerWith({
    '/tag-info': ({ cusId }: { cusId: string }) =>
      new Promise(done => (answers[cusId] = () => done([{ tagId: cusId }]))),
  })
  const { popup, open } = useVisitTags()
  const taps = [open(visit('甲')), open(visit('乙'))]
  await vi.waitFor(() => expect(Object.keys(answers)).toEqual(['甲', '乙']))
  answers['乙']()
  await taps[1]
  answers['甲']()
  await taps[0]
  expect(popup).toMatchObject({ show: true, cusId: '乙' })
})
