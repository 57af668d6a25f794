/*
 * Follows a phone number from the rules of a project to the number that is dialled. Most tests of
 * entry build a state in the order rules, area, way, typed text, and then look at the value and
 * whether it validates. The others call the pure functions for reading, recognising and dialling
 * directly. State objects are replaced rather than changed, so an earlier state can be used again
 * as a starting point.
 */
import { expect, test } from 'vitest'
import {
  applyAreaConfig,
  applyPickerWayConfig,
  buildDialPhone,
  buildPickerWayOptions,
  checkPhoneByAreaCode,
  isVirtualPhone,
  phoneWayOptions,
  readPhone,
  resolvePhoneWay,
  startPhone,
  typePhone,
  validatePhoneValue,
  type PhoneRules,
  type PhoneState,
} from './phoneWay'

const masks = ['前三后四', '前三后五']
const outer = ['后四位', '后五位']

// The order of the ways is fixed by the function, not by the rule list: 30, 20, 10 still starts
// with 全号. A list without a known kind, such as 99, offers the same as no list, and kind 30
// without modes offers both virtual ways.
test.each<[string, PhoneRules, string[]]>([
  ['0086', {}, ['全号', ...masks]],
  ['00853', {}, ['全号', ...outer]],
  ['00852', { phoneMaskRuleList: [20] }, outer],
  ['0086', { phoneMaskRuleList: ['10', '30'] }, ['全号', '虚拟号手动', '虚拟号自动']],
  ['0086', { phoneMaskRuleList: [30], virtualPhoneModeList: [20] }, ['虚拟号自动']],
  ['0086', { phoneMaskRuleList: [30, 20, 10], virtualPhoneModeList: [10] }, ['全号', ...masks, '虚拟号手动']],
  ['0086', { phoneMaskRuleList: [99] }, ['全号', ...masks]],
  ['0044', {}, ['全号', ...masks]],
])('ways for %s with %j', (area, rules, labels) => {
  expect(buildPickerWayOptions(area, rules).map(way => way.label)).toEqual(labels)
})

const wayOf = (label: string) => phoneWayOptions.find(way => way.label === label)!
/**
 * The way comes after the area, since choosing 虚拟号手动 moves the area to the mainland and a later
 * area change would undo that. No state made here has a preset way, so a whole number typed under
 * a masked way is masked and doesn't switch to 全号.
 */
const enter = (
  area: string,
  label: string,
  typed = '',
  rules: PhoneRules = { phoneMaskRuleList: [10, 20, 30] },
) => {
  const state = applyPickerWayConfig(applyAreaConfig(startPhone(rules), area, rules), wayOf(label))
  return typePhone(state, typed)
}

test('the way follows the area, and falls back to the first one', () => {
  const rules = { phoneMaskRuleList: [10, 20, 30] }
  const masked = enter('0086', '前三后五', '13812345', rules)
  const macao = applyAreaConfig(masked, '+853', rules)
  // 前三后五 and 后五位 share the value 2, which is how the way carries over. The number stays
  // 138***12345, although it doesn't fit an area of 8 digits.
  expect([macao.way?.label, macao.area.phoneLength, macao.value]).toEqual(['后五位', 8, masked.value])
  expect(applyAreaConfig(macao, '0086', rules).way?.label).toBe('前三后五')
  expect(applyAreaConfig(enter('0086', '虚拟号自动'), '00852', rules).way?.label).toBe('虚拟号自动')
  expect(applyAreaConfig(masked, '0086', { phoneMaskRuleList: [10] }).way?.label).toBe('全号')
  // toBe asks for the same object: an unknown area must not even produce a copy.
  expect(applyAreaConfig(masked, '0044', rules)).toBe(masked)
  expect(applyPickerWayConfig(macao, wayOf('虚拟号手动')).area.internationalAreaCode).toBe('0086')
})

test.each([
  ['13812346620', '0086', '全号'],
  [' 912345678 ', '00886', '全号'],
  ['61234567', '00853', '全号'],
  ['91234567', '00852', '全号'],
  ['70123456', '', '全号'],
  ['21234567', '', '全号'],
  ['138****6620', '0086', '前三后四'],
  ['138***46620', '0086', '前三后五'],
  ['****6620', '00886', '后四位'],
  ['***46620', '00886', '后五位'],
  ['13**20', '', ''],
  ['v8a-01', '0086', '虚拟号手动'],
  ['20123456789012345', '0086', '虚拟号自动'],
  ['', '', ''],
])('recognises %s', (phone, internationalAreaCode, wayLabel) => {
  expect(resolvePhoneWay(phone)).toEqual({ internationalAreaCode, wayLabel })
  // `stored` only affects text that reaches the last step. `13**20` stays unrecognised either way,
  // because anything made of digits and stars is settled by its shape before that.
  expect(resolvePhoneWay(phone, { stored: true })).toEqual({ internationalAreaCode, wayLabel })
})

// Numbers issued by the server have 17 digits, so the one with 16 here counts only as a manual
// virtual number.
test.each(['AB-1234', '2012345678901234', '12 34'])('%s is virtual only where it is stored', phone => {
  expect(resolvePhoneWay(phone).wayLabel).toBe('')
  expect(resolvePhoneWay(phone, { stored: true }).wayLabel).toBe('虚拟号手动')
})

test.each<[string, string, string, string, boolean]>([
  ['0086', '全号', '138 1234-6620', '13812346620', true],
  ['0086', '全号', '138 1234-6620 99', '1381234662099', false],
  ['0086', '全号', '23812346620', '23812346620', false],
  ['0086', '前三后四', '138', '138', false],
  ['0086', '前三后四', '1386', '138****6', false],
  ['0086', '前三后四', '138 9999 5678', '138****5678', true],
  ['0086', '前三后四', '138****99995', '13899995', false],
  ['0086', '前三后四', '138999956789', '138999956789', false],
  ['00852', '后四位', '91235678', '****5678', true],
  ['0086', '前三后五', '13846620', '138***46620', true],
  ['0086', '前三后四', '2386620', '238****6620', false],
  ['00852', '后四位', '6620', '****6620', true],
  ['00886', '后五位', '46620', '****46620', true],
  ['00853', '全号', '51234567', '51234567', false],
  ['00852', '全号', '84123456', '84123456', true],
  ['00852', '全号', '85298765', '85298765', false],
  ['0086', '虚拟号手动', '8a 01号', 'V8a01', true],
  ['0086', '虚拟号手动', 'A801', 'A801', false],
  ['0086', '虚拟号手动', 'V', 'V', false],
])('%s %s: "%s" becomes %s', (area, way, typed, value, isRight) => {
  // Typed stars are dropped and put in anew: `138****99995` leaves 13899995, 8 digits where the
  // way keeps 7, so it is shown as the start of a whole number and doesn't validate.
  const state = enter(area, way, typed)
  expect(state.value).toBe(value)
  expect(validatePhoneValue(state) === '').toBe(isRight)
})

// Landlines pass here, whereas validatePhoneValue takes only mobile numbers for a whole entry.
test.each([
  ['13800138000', '86', true],
  ['1380013800', '86', false],
  ['61234567', '00852', true],
  ['48123456', '00852', true],
  ['21234567', '00852', true],
  ['12345678', '00852', false],
  ['85298765', '00852', false],
  ['28345678', '00853', true],
  ['223456789', '00886', true],
  ['091234567', '00886', false],
  ['61234567', '44', false],
])('checks %s of %s', (phone, area, isRight) => expect(checkPhoneByAreaCode(phone, area)).toBe(isRight))

/** Numbers as people write them, in a field of this area. Each is pasted, and typed digit by digit. */
test.each([
  ['138 1234 6620', '86', '86', '13812346620'],
  ['+86 138-1234-6620', '86', '86', '13812346620'],
  ['8613812346620', '86', '86', '13812346620'],
  ['0086 138 1234 6620', '00852', '86', '13812346620'],
  ['０１３８１２３４６６２０', '86', '86', '13812346620'],
  ['0912-345-678', '00886', '00886', '912345678'],
  ['+886 912 345 678', '86', '00886', '912345678'],
  ['+886 (0)912 345 678', '86', '00886', '912345678'],
  ['886 0912 345 678', '00886', '00886', '912345678'],
  ['00852 9123 4567', '86', '00852', '91234567'],
  ['852 9123 4567', '00852', '00852', '91234567'],
  ['852 8412 3456', '00852', '00852', '84123456'],
  ['+852 2123 4567', '86', '00852', '21234567'],
  ['853 6123 4567', '86', '00853', '61234567'],
  ['853 6123 4567', '00852', '00853', '61234567'],
  ['86 139 5550 1236', '00852', '86', '13955501236'],
  ['86 139 5550 1236', '00886', '86', '13955501236'],
  ['139 **** 0987', '86', '86', '139****0987'],
  ['+86 139 **** 0987', '86', '86', '139****0987'],
  // Of no area that we know, or no whole number: nothing is cut off.
  ['+65 9123 4567', '00852', '00852', '+6591234567'],
  ['+1 391 234 5678', '86', '86', '+13912345678'],
  ['0065 9123 4567', '86', '86', '006591234567'],
  ['00852', '86', '86', '00852'],
  ['0912 345 67', '00886', '00886', '091234567'],
])('reads %s in a field of %s', (text, field, areaCode, phone) => {
  const read = { areaCode, phone }
  expect(readPhone(text, field)).toEqual(read)
  let typed = { areaCode: field, phone: '' }
  // Area and phone of each step feed the next. With `0086 138…` in a field of 00852, the first 1
  // turns the state into area 86 and phone 1, and the rest is read as a mainland number.
  for (const character of text) typed = readPhone(typed.phone + character, typed.areaCode, typed.phone)
  expect(typed).toEqual(read)
})

test('a whole number takes no further digits, but a pasted text is never cut to one', () => {
  // The lock needs the text before: here the ninth digit is refused, while below nothing was
  // entered before and the same function keeps all ten digits.
  expect(readPhone('912345678', '00852', '91234567').phone).toBe('91234567')
  expect(readPhone('6591234567', '00852').phone).toBe('6591234567')
})

test('a masked number can be deleted from its end, stars and all', () => {
  let state: PhoneState = enter('0086', '前三后四', '13866')
  const seen = []
  while (state.value) {
    // Taking the last star from `138****` leaves the digits 138, which are no more than the
    // prefix, so all stars go in one step.
    state = typePhone(state, state.value.slice(0, -1))
    seen.push(state.value)
  }
  expect(seen).toEqual(['138****6', '138', '13', '1', ''])
})

// An area before `_` in the stored text goes before the argument. A leading 0 is dropped ahead of
// the length check, so 00886091234567 has 8 digits left of 9 and counts as cut. A code that can't
// be read, such as 0001, leaves the number as it is.
test.each([
  ['138 1234 6620', '0086', '13812346620'],
  ['91234567', '852', '+85291234567'],
  ['91234567', '+852', '+85291234567'],
  ['0912345678', '00886', '+886912345678'],
  ['81234567', '0065', '+6581234567'],
  ['+4479', '00852', '+4479'],
  ['0044 79', '00852', '004479'],
  ['5551234', '0001', '5551234'],
  ['0571-8693 1234', '', '057186931234'],
  // As the sales module stores them.
  ['86_138 0013 8000', undefined, '13800138000'],
  ['0085212345678,13800138000', undefined, '0085212345678'],
  ['00852_12345678', undefined, '+85212345678'],
  ['010-8888 6666', '0086', '01088886666'],
  ['1381234662', '0086', ''],
  ['00886091234567', undefined, ''],
  ['138****6620', '0086', ''],
  ['138####6620', undefined, ''],
  ['86_20123456789012345', undefined, ''],
  ['V8A-1', '0086', ''],
  [null, '00852', ''],
])('dials %s of %s as %s', (phone, area, dialled) => expect(buildDialPhone(phone, area)).toBe(dialled))

test('virtual numbers', () => {
  // One letter anywhere is enough, as in 12a4; without letters only the 17 digits beginning with
  // 20 count. Missing numbers are not virtual.
  const phones = ['V1', '12a4', '20123456789012345', '2012345678901234', '13812346620', '', undefined]
  expect(phones.map(isVirtualPhone)).toEqual([true, true, true, false, false, false, false])
})
