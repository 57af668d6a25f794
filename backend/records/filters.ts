/** The fields by which customers can be filtered, one table for the editors and for the lists that they narrow. */
import { type Contact, contactsOf } from './contacts'
import { localTimeRange } from '../../src/utils/dynamicTime'
import type { TempGroupCondition } from '../../src/utils/temp-condition'
import { world } from '../world'
import { type Customer, openTodos } from '../world/customers'
import { leafName } from '../world/profile'

interface Option {
  value: string
  name: string
  path?: string
  children?: Option[]
  status?: 0 | 1
}

/**
 * `read` gives what a customer has for the field, and `format` decides in `testOf` how that is
 * compared with a condition. `profileFields` and `filterFields` both build such rows.
 */
interface FilterField {
  code: string
  name: string
  className: string
  /** 1 one option, 2 several, 3 text, 4 texts, 5 time, 6 range, 7 number, 8 and 9 one or several of a tree. */
  format: number
  values?: Option[]
  supportOther?: boolean
  read(customer: Customer): Found
}

const options = (names: string) => names.split('|').map(name => ({ value: name, name }))
const coded = (names: Record<string, string>) =>
  Object.entries(names).map(([value, name]) => ({ value, name }))
const levels = coded({ A: 'A级', B: 'B级', C: 'C级', D: 'D级', E: 'E级' })

/** Some profile fields are asked for as trees; their leaves are the values that customers have. */
const branches: Record<string, Record<string, string>> = {
  live_area: { 主城区: '西湖区|拱墅区|上城区|滨江区|主城区/其他', 近郊: '余杭区|萧山区|近郊/其他' },
  know_way: {
    线上: '抖音|小红书|大众点评|线上/其他',
    线下: '自然到访|渠道带看|线下/其他',
    介绍: '朋友介绍|老业主推荐',
  },
}
/** `above` begins the nodes' paths without being a node itself. */
const treeOf = (above: string, groups: Record<string, string>, known: string[]): Option[] =>
  Object.entries(groups).map(([name, leaves]) => ({
    value: `group-${name}`,
    name,
    path: `${above}${name}`,
    status: 1,
    children: options(leaves)
      .filter(({ value }) => known.includes(value))
      .map(({ value }) => leafName(value))
      .map(leaf => ({ value: leaf, name: leaf, path: `${above}${name}/${leaf}`, status: 1 })),
  }))

/** What the profiles hold of the leaves that a condition names, by their paths or by themselves. */
function wantedLeaves(branches: Option[], wanted: unknown[]) {
  // `ownPath` holds just branch and leaf, because `path` may begin with a city: 主城区/西湖区 beside
  // 杭州市/主城区/西湖区.
  const leaves = branches.flatMap(branch =>
    (branch.children ?? []).map(leaf => ({ ...leaf, ownPath: `${branch.name}/${leaf.name}` })),
  )
  // A leaf is found by any of its three names and answered in both forms a profile may hold, the
  // bare name and the one with its branch. A bare name that several branches share picks the leaf
  // in each of them.
  return leaves
    .filter(({ value, path, ownPath }) => [value, path, ownPath].some(name => wanted.includes(name)))
    .flatMap(({ name, ownPath }) => [name, ownPath])
}

function profileFields(estateId: string): FilterField[] {
  // Profile fields without values offer nothing to choose from and get no filter.
  const fields = world.customers.profileFields(estateId).filter(field => field.values.length)
  return fields.map(({ code, name, className, values, many }) => {
    // A code listed in `branches` becomes a tree: one leaf for the area, several for the way of
    // knowing. The others stay flat, with format 2 if they take many values and 1 if not.
    const groups = branches[code]
    return {
      code,
      name,
      className,
      format: groups ? (code === 'live_area' ? 8 : 9) : many ? 2 : 1,
      values: groups
        ? treeOf(code === 'live_area' ? '杭州市/' : '', groups, values)
        : options(values.join('|')),
      supportOther: code === 'competitor' || code === 'purpose',
      // A profile joins several values with "、"; the filter turns an empty text into [], not into
      // a list with one empty value.
      read: customer => (customer.profile[code] ?? '').split('、').filter(Boolean),
    }
  })
}

/**
 * Indexed by a contact's `method`, so the order matters: 0 gives '10' (phone), 1 '15' (text
 * message), 2 '13' (chat) and 3 '11' (WeChat call). `hasWechat` relies on the last two being the
 * WeChat ones.
 */
const followMethodCodes = ['10', '15', '13', '11']
/**
 * These fields can be read from a single follow-up, which lets `customerFilter` ask for one
 * follow-up that meets several conditions.
 */
const contactFields: Record<string, (contact: Contact) => string> = {
  follow_time: ({ time }) => time,
  follow_method: ({ method }) => followMethodCodes[method],
}

/** A chat or a call on WeChat shows that the customer has been added there. */
export const hasWechat = (customer: Customer) => contactsOf(customer).some(({ method }) => method >= 2)

/** The average length of the customer's visits; NaN without any. */
export function averageMinutes({ vorId }: Customer) {
  const lengths = world.visits.ofCustomer(vorId).map(visit => world.visits.duration(visit) / 60_000)
  // Without visits this is 0 / 0, hence the NaN that `durationType` has to sort out.
  return lengths.reduce((total, length) => total + length, 0) / lengths.length
}

function durationType(customer: Customer) {
  const minutes = averageMinutes(customer)
  // The code is 1 plus the number of bounds reached: 45 minutes give 2, exactly 60 give 3. NaN
  // fails `>= 0` and becomes '', which counts as no value.
  return minutes >= 0 ? 1 + [30, 60, 120].filter(bound => minutes >= bound).length : ''
}

const contact = '基础信息'
/**
 * Kept apart from the table because `customerFilter` needs it under this code for clinics as well.
 */
const ownerField: FilterField = {
  code: 'user_id',
  name: '销售顾问筛选',
  className: contact,
  format: 2,
  read: customer => customer.consultantId,
}

export function filterFields(estateId: string): FilterField[] {
  // Estates whose id begins with 12 are clinics; they get the consultant field under another code
  // and name, with the same reader.
  const isClinic = estateId.startsWith('12')
  const visits = '到访与跟进'
  const deals = '意向与成交'
  return [
    { code: 'name', name: '客户姓名', className: contact, format: 3, read: customer => customer.name },
    { code: 'phone', name: '手机号', className: contact, format: 4, read: customer => customer.phone },
    isClinic ? { ...ownerField, code: 'visit_sale', name: '接访人' } : ownerField,
    { code: 'create_time', name: '创建时间', className: contact, format: 5, read: one => one.createTime },
    {
      code: 'last_event_time',
      name: '来访时间',
      className: visits,
      format: 5,
      // With several visits all start times are given, so a period matches when any of the visits
      // falls into it, not just the last.
      read: one =>
        one.visitCount > 1
          ? world.visits.ofCustomer(one.vorId).map(visit => visit.startTime)
          : one.lastVisitTime,
    },
    {
      code: 'follow_time',
      name: '跟进时间',
      className: visits,
      format: 5,
      read: customer => contactsOf(customer).map(contactFields.follow_time),
    },
    { code: 'visit_count', name: '到访次数', className: visits, format: 6, read: one => one.visitCount },
    {
      code: 'visit_status',
      name: '来访阶段',
      className: visits,
      format: 2,
      values: coded({ 1: '首访', 2: '复访', 3: '三访', 4: '四访', 5: '五访及以上' }),
      // Five visits or more share the last stage: 7 becomes 5. No visits give '', so that such
      // customers count as without a value.
      read: one => (one.visitCount ? Math.min(5, one.visitCount) : ''),
    },
    {
      code: 'duration_type',
      name: '平均接待时长',
      className: visits,
      format: 2,
      values: coded({ 1: '0-30分钟', 2: '30-60分钟', 3: '60-120分钟', 4: '120分钟以上' }),
      read: durationType,
    },
    {
      code: 'follow_method',
      name: '跟进方式',
      className: visits,
      format: 2,
      values: coded({ 10: '电话', 11: '微信电话', 13: '聊天', 15: '短信' }),
      read: customer => contactsOf(customer).map(contactFields.follow_method),
    },
    {
      code: 'wechat_id',
      name: '客户微信号',
      className: contact,
      format: 3,
      // The phone number stands in for the WeChat id, or `vorId` where there is no phone;
      // customers without a WeChat contact have an empty one.
      read: customer => (hasWechat(customer) ? customer.phone || customer.vorId : ''),
    },
    { code: 'service_score', name: '服务分', className: visits, format: 7, read: one => one.serviceScore },
    {
      code: 'todo',
      name: '待办提醒',
      className: visits,
      format: 2,
      values: coded({ customer_intent_pending_confirm: 'AI意向待确认', memo_reminder: '备忘提醒' }),
      read: customer => openTodos(customer).map(todo => todo.linkCode),
    },
    {
      code: 'intent_level',
      name: '意向等级',
      className: deals,
      format: 2,
      values: levels,
      read: one => one.intentLevel,
    },
    {
      code: 'ai_intent_level',
      name: 'AI意向等级',
      className: deals,
      format: 2,
      values: levels,
      read: customer => customer.aiIntentLevel,
    },
    {
      code: 'deal_status',
      name: '成交状态',
      className: deals,
      format: 1,
      values: coded({ 0: '未成交', 1: '认筹', 2: '认购', 3: '签约' }),
      read: customer => String(customer.dealStatus),
    },
    { code: 'reserve_time', name: '认筹时间', className: deals, format: 5, read: one => one.reserveTime },
    { code: 'subscribe_time', name: '认购时间', className: deals, format: 5, read: one => one.subscribeTime },
    { code: 'sign_time', name: '签约时间', className: deals, format: 5, read: one => one.signTime },
    ...profileFields(estateId),
  ]
}

/**
 * '' and [] mean that there is no value. The number 0 is a value: `some` tests it as the text "0".
 */
type Found = string | number | string[]
/** Whether one of the values meets the test; empty ones don't count. */
const some = (found: Found, test: (text: string) => boolean) =>
  Array.isArray(found) ? found.some(text => text && test(text)) : found !== '' && test(String(found))

type Test = (customer: Customer) => boolean

/**
 * Generic in its subject, so that the same rules can test a customer or a single contact,
 * depending on `read`. The condition is taken apart once, here; the function returned runs for
 * each subject.
 */
function testOf<T>(
  { format, values = [], read }: Pick<FilterField, 'format' | 'values'> & { read(subject: T): Found },
  condition: TempGroupCondition,
): (subject: T) => boolean {
  const wanted = [condition.values ?? []].flat().filter(value => value !== null && value !== '')
  // The portrait's "未知": customers without a value.
  if (wanted.includes('unknown')) {
    // 'unknown' is taken out before the call to itself, which ends the recursion. For an option
    // field with nothing else chosen, the inner test matches no one, and just the customers
    // without a value remain.
    const known = testOf(
      { format, values, read },
      { ...condition, values: wanted.filter(value => value !== 'unknown') },
    )
    return subject => known(subject) || !some(read(subject), Boolean)
  }
  // The format sent with the condition goes before the table's. Formats 1 and 2 have no case and
  // reach the comparison of options after the switch.
  switch (Number(condition.fieldFormat ?? format)) {
    case 3:
      return subject => {
        const text = [read(subject)].flat().join('、')
        if (condition.operator === 'is_empty') return !text
        if (condition.operator === 'is_not_empty') return Boolean(text)
        // One word is enough for `contains`, so `not_contains` passes only if none of the words
        // occurs.
        const holds = wanted.some(word => text.includes(String(word)))
        return condition.operator === 'not_contains' ? !holds : holds
      }
    case 4: {
      // Typed texts may hold several parts: "1381|6620" finds phones that contain either.
      const words = wanted.flatMap(value => String(value).split('|')).filter(Boolean)
      return subject => some(read(subject), text => words.some(word => text.includes(word)))
    }
    case 5: {
      const { timeType, variable } = condition.dynamicsTime ?? {}
      // A relative period is worked out when the filter is built, so "last 30 days" moves along
      // with today; the days sent are used if it yields no range.
      const [start, end] = (timeType && localTimeRange(timeType, Number(variable))) || wanted.map(String)
      // Both ends are included and a missing one is open. Times are compared as text, which needs
      // one format on both sides.
      return subject => some(read(subject), time => (!start || time >= start) && (!end || time <= end))
    }
    case 6: {
      // ['2', '3'] lets 2 and 3 through; with ['2'] alone there is no upper bound.
      const [low = -Infinity, high = Infinity] = wanted.map(Number)
      return subject => Number(read(subject)) >= low && Number(read(subject)) <= high
    }
    case 7:
      return subject => Number(read(subject)) === Number(wanted[0])
    case 8:
    case 9: {
      // `fullValues` go first when there are any, and the plain values are used otherwise.
      const leaves = wantedLeaves(values, condition.fullValues?.length ? condition.fullValues : wanted)
      return subject => some(read(subject), value => leaves.includes(value))
    }
  }
  const other = condition.supportOther && condition.otherContent
  const chosen = wanted.map(String)
  // Chosen options must equal a value exactly, while the free text for "other" need only occur
  // within one.
  return subject =>
    some(read(subject), value => chosen.includes(value) || Boolean(other && value.includes(other)))
}

/** A test of customers by all conditions at once; a condition on a field that there is not counts as unmet. */
export function customerFilter(estateId: string, conditions: TempGroupCondition[] = []): Test {
  if (!conditions.length) return () => true
  // Clinics show this field under another code, but the data board's pages send it from there too.
  const fields = new Map([ownerField, ...filterFields(estateId)].map(field => [field.code, field]))
  const contactTests: ((contact: Contact) => boolean)[] = []
  const tests: Test[] = []
  for (const condition of conditions) {
    // Conditions arrive with either spelling of the key, and the first one that isn't empty is
    // taken.
    const code = condition.fieldCode || condition.filedCode || ''
    const field = fields.get(code)
    if (!field) return () => false
    // 'unknown' must be asked of the customer as a whole: someone without follow-ups has no
    // contact on which a test could succeed.
    if (code in contactFields && !condition.values?.includes('unknown'))
      contactTests.push(testOf({ ...field, read: contactFields[code] }, condition))
    else tests.push(testOf(field, condition))
  }
  // "Called this month" needs one follow-up that is both, not a message this month and a call last year.
  if (contactTests.length)
    tests.push(customer => contactsOf(customer).some(contact => contactTests.every(test => test(contact))))
  return customer => tests.every(test => test(customer))
}
