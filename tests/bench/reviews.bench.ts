/** An edit in a long review form with rules, and several answers streaming at once. */
import { accounts } from '../../backend/tour'
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

/**
 * The ids run from "0" to "99". An option's `valueId` equals its label, so that a rule can name an
 * answer directly, as the rules below do with '甲'.
 */
const fields = Array.from({ length: 100 }, (_, at) => ({
  fieldId: String(at),
  title: `字段${at}`,
  bizValueType: 2,
  manualModify: 1,
  valueStructs: [],
  options: ['甲', '乙', '丙'].map(value => ({ value, valueId: value })),
}))
/**
 * Fields 90 to 99 get a rule that depends on fields 0 and 1, joined as `a|b`. The option tapped
 * later belongs to field 0, so the one edit bears on condition `a` of ten other fields.
 */
const rules = fields.slice(90).map(({ fieldId }) => ({
  fieldId,
  relation: 'custom',
  relationValue: 'a|b',
  conditions: ['a', 'b'].map((name, at) => ({
    name,
    rule: { fieldId: String(at), values: [{ valueId: '甲' }] },
  })),
}))

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.consultant)
  await page.route('**/v2/check-table*', route =>
    route.fulfill({ json: { code: '0', data: { emptyList: fields } } }),
  )
  await page.route('**/field/show-rule*', route => route.fulfill({ json: { code: '0', data: rules } }))
  await visit('/qvapp-beta/collect-cus-info/index?eventRecordId=301000011')
  const option = page.locator('#emptyId-item-0').getByText('甲')
  const edit = await tools.quickest(
    () =>
      option.evaluate(async (element: HTMLElement) => {
        const start = performance.now()
        element.click()
        // A timeout resolves in a later task, so the promise callbacks that the click queued are
        // counted too.
        await new Promise(resolve => setTimeout(resolve))
        return performance.now() - start
      }),
    5,
  )

  // The real answer is fetched and only its flag is changed, so the rest of the history stays as
  // the backend gave it.
  await page.route('**/track/history*', async route => {
    const json = await (await route.fetch()).json()
    for (const item of json.data) item.ifDrivingQuestion = true
    await route.fulfill({ json })
  })
  await visit(
    '/qvapp-beta/guest-reception-sop/index?id=10100001&customerId=20100001&visitId=601000011&type=4',
  )
  await page.waitForResponse('**/reanalyse*')
  const session = await context.newCDPSession(page)
  await session.send('Performance.enable')
  // `TaskDuration` is a running total in seconds, so only the difference of two readings means
  // anything: 0.4 s more over the 4 s below gives 10 percent.
  const busySeconds = async () =>
    (await session.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')!.value
  const before = await busySeconds()
  await page.waitForTimeout(4000)
  const share = (((await busySeconds()) - before) / 4) * 100
  await context.close()
  return [
    { what: 'An edit in a review form of 100 fields', unit: 'ms', value: edit, most: 50 },
    { what: 'Percent of the main thread while answers stream', unit: '', value: share, most: 20 },
  ]
}
export default bench
