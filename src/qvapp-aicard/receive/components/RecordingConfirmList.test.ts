/*
 * Mounts the list that splits one recording among several visitors and checks the slices it sends
 * and the names it shows. The date picker is replaced by a stub that records its props and emit
 * function, so a test can read the allowed range and confirm a time directly.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import RecordingConfirmList from './RecordingConfirmList.vue'

/**
 * Vitest moves vi.mock above the imports, so the object its factory uses has to be created by
 * vi.hoisted.
 */
const picker = vi.hoisted(() => ({}) as { props: any; emit: (event: 'confirm', chosen: object) => void })
vi.mock('@/components/picker/customDatetime/CustomDatetimePicker.vue', () => ({
  default: {
    props: ['minDate', 'maxDate'],
    emits: ['confirm'],
    setup(props: object, { emit }: any) {
      // Keeps the props object itself, so minDate and maxDate show the current range whenever they
      // are read.
      Object.assign(picker, { props, emit })
      return () => null
    },
  },
}))

const at = (clock: string) => `2025-03-01 ${clock}:00`
const visitor = (id: string, clock: string) => ({
  id,
  visitInfo: { id: `order-${id}` },
  customerInfo: { name: id },
  preCutStartTime: at(clock),
})

it('lets a shortened slice grow again, inside the whole reception', async () => {
  const backend = useBackend({})
  onTestFinished(backend.end)
  const bind = vi.fn(async () => {})
  const relevanceVisit = { id: '1', startVisitTime: at('10:00'), endVisitTime: at('12:00') }
  const sameGroupVisitList = [visitor('甲', '10:40'), visitor('乙', '11:20')]
  const { tap } = mount(RecordingConfirmList, {
    recordingItems: [{ relevanceVisit, sameGroupVisitList }],
    bind,
  })
  // The second round is the real check: after the end was cut to 11:00, the range must still reach
  // 12:00, or 11:30 could not be chosen.
  for (const end of ['11:00', '11:30']) {
    await tap('甲')
    expect([picker.props.minDate, picker.props.maxDate].map(time => new Date(time))).toEqual([
      new Date(at('10:00')),
      new Date(at('12:00')),
    ])
    picker.emit('confirm', { value: new Date(at(end)).getTime() })
    await tap('确认修改')
    // The next tap on the visitor has to wait until the dialog has closed.
    await vi.waitFor(() => expect(document.body.textContent).not.toContain('确认修改'))
  }
  await tap('确认绑定')
  // The chosen minute counts in full, so 11:30 is sent as 11:30:59, even past the start of the
  // next slice at 11:20. The untouched slice runs from its pre-cut start to the end of the
  // reception.
  expect(bind).toHaveBeenCalledWith({
    virtuallyVisitId: '1',
    bindAudioReq: [
      expect.objectContaining({ virtuallyVisitId: '甲', endVisitTime: '2025-03-01 11:30:59' }),
      expect.objectContaining({
        virtuallyVisitId: '乙',
        startVisitTime: at('11:20'),
        endVisitTime: at('12:00'),
      }),
    ],
  })
})

it('tells two customers of the same name apart by their phone numbers', () => {
  const sameGroupVisitList = ['13812340011', '13812340012'].map(phone => ({
    ...visitor(phone, '10:40'),
    customerInfo: { name: '许梦瑶', phone },
  }))
  const recordingItems = [{ relevanceVisit: { id: '1', endVisitTime: at('12:00') }, sameGroupVisitList }]
  const { root } = mount(RecordingConfirmList, { recordingItems, bind: vi.fn() })
  // The two numbers differ only in their last digit, so the whole number has to be on display,
  // grouped 3-4-4.
  expect(root.textContent).toMatch(/许梦瑶\s*138 1234 0011.*许梦瑶\s*138 1234 0012/)
})
