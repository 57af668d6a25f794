/*
 * Builds the list of fields a customer card can show for one project and remembers each user's own
 * arrangement of it. A request first looks for a list stored under user and project; without one,
 * a default is put together from the fixed fields, the project's remaining profile fields and a
 * closing description field.
 */
import { profileFields } from './profile'

/** A field that customer cards can show, as the person has arranged it. */
export interface CardField {
  cardName: string
  cardValue: string
  show: boolean
  customize: boolean
  fieldId: string
}

const builtIn: [code: string, name: string, shown?: boolean][] = [
  ['name', '客户姓名', true],
  ['phone', '手机号', true],
  ['visit_status', '到访状态', true],
  ['focus', '关注点', true],
  ['intent_level', '意向等级', true],
  ['todo', '待办提醒', true],
  ['event', '最近动态', true],
  ['deal_status', '成交状态', true],
  ['service_score', '服务分'],
  ['ai_intent_level', 'AI意向等级'],
  ['last_visit_duration', '最近接待时长'],
]

const known = new Map<string, CardField[]>()

function fieldsOf(estateId: string): CardField[] {
  const profile = profileFields(estateId)
  // The profile's own id wins. A code it lacks gets 210 plus its place, so `focus`, at place 3,
  // would become "213".
  const idOf = (code: string, place: number) =>
    profile.find(field => field.code === code)?.fieldId ?? String(210 + place)
  const first = builtIn.map(([cardValue, cardName, show = false], place) => ({
    cardName,
    cardValue,
    show,
    customize: false,
    fieldId: idOf(cardValue, place),
  }))
  const rest = profile
    .filter(({ code }) => !first.some(field => field.cardValue === code))
    .map(({ code, name, fieldId }) => ({
      cardName: name,
      cardValue: code,
      show: false,
      customize: false,
      fieldId,
    }))
  const describe = {
    cardName: '客户描述',
    cardValue: 'describe',
    show: false,
    customize: false,
    fieldId: '202',
  }
  return [...first, ...rest, describe]
}

export const cardFields = {
  of(userId: string, estateId: string): CardField[] {
    // The default is rebuilt on each call and not stored, so edits to it last only after `set`.
    return known.get(`${userId} ${estateId}`) ?? fieldsOf(estateId)
  },
  set: (userId: string, estateId: string, cards: CardField[]) =>
    void known.set(`${userId} ${estateId}`, cards),
}
