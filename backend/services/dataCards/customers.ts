/** The data cards on customers: who is being received, where they come from, their doubts and budgets. */
import { ranked } from '#backend/records/board/figures'
import { resistanceAnalysis, resistancePoints, resistanceTexts } from '#backend/records/board/resistance'
import { customersIn, visitsIn, type Row } from '#backend/records/board/scope'
import { projectsOf } from '#backend/records/board/units'
import { defineService, paged, refuse, type Call } from '#backend/server/service'
import { world } from '#backend/world'
import { minute, msOf } from '#backend/world/time'

const pageOf = <T>({ body }: Call, rows: T[]) => paged(rows, { page: body.page, size: body.pageSize })
const projectScope = (call: Call) => projectsOf(call)[0]?.scope ?? refuse('400', '请先选择项目')

/** A running reception counts as pressing for the order when the customer has come back. */
const visitors = (call: Call, type: string) =>
  projectsOf(call).flatMap(({ estate, scope }) =>
    // Includes visits that began before the period.
    visitsIn({ ...scope, startTime: '' })
      .filter(({ visit }) => visit.state === 'IN_SERVICE' && (type === 'reception' || visit.ordinal > 1))
      .map(({ customer, visit }) => ({
        customerAvatar: customer.avatar,
        customerName: customer.name,
        visitCount: visit.ordinal,
        estateName: estate.showName,
        time: Math.floor((Date.now() - msOf(visit.startTime)) / minute),
        userName: world.people.get(visit.userId).name,
      })),
  )

/** Staff fill in the profile in a review; the AI finds it in a recording. */
const isKnownFrom = (source: string, { customer }: Row) =>
  source === 'all' ||
  world.visits
    .ofCustomer(customer.vorId)
    .some(visit => (source === 'panke' ? world.reviews.find(visit.id)?.status : visit.recordingIds.length))

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1]

/** The medians of the lower and upper ends of the customers' budgets, in yuan or in yuan per square metre. */
function budgetRange(rows: Row[], perMetre: boolean) {
  const ranges = rows.flatMap(({ customer: { profile } }) => {
    const ends = /^(\d+)-(\d+)万$/.exec(profile.budget ?? '')?.slice(1)
    const area = perMetre ? parseInt(profile.area) : 1
    return ends && area ? [ends.map(end => Math.round((Number(end) * 10_000) / area))] : []
  })
  return ranges.length
    ? { min: median(ranges.map(ends => ends[0])), max: median(ranges.map(ends => ends[1])) }
    : null
}

export default defineService({
  'POST /vuredir/real-time-reception/stat': call => ({
    receptionNum: visitors(call, 'reception').length,
    forcedOrderNum: visitors(call, 'forced_order').length,
  }),
  'POST /vuredir/real-time-reception/stat/page': call => pageOf(call, visitors(call, call.body.type)),

  'POST /vuredir/customer-source/stat/page': call => {
    const field = call.body.classify === 'workplace' ? 'work_area' : 'live_area'
    const customers = projectsOf(call).flatMap(({ scope }) => customersIn(scope))
    const places = ranked(
      customers.filter(row => isKnownFrom(call.body.type, row)),
      ({ customer }) => customer.profile[field] || [],
    )
    return pageOf(
      call,
      places.map(({ name, rows }) => ({ address: name, num: rows.length })),
    )
  },

  'POST /vuredir/resistance-point/stat': call => resistancePoints(projectScope(call)),
  'POST /vuredir/resistance-point/statdetail/texts': call =>
    pageOf(call, resistanceTexts(projectScope(call), call.body.className)),
  'POST /vuredir/resistance-point/resistance-point/detail/ai': call => ({
    aiAnalysis: resistanceAnalysis(projectScope(call), call.body.className),
  }),

  'POST /vuredir/budget-range/stat': call =>
    projectsOf(call)
      .flatMap(({ estate, scope }) => {
        const range = budgetRange(customersIn(scope), call.body.classify !== 'total_price')
        return range ? { estateName: estate.showName, ...range } : []
      })
      .slice(0, call.body.limitNum),
})
