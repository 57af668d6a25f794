import type { InjectionKey } from 'vue'

/** The consultants' and managers' form, which is also how a field behaves outside any form. */
const consultant = {
  /** The placeholder of text inputs; "请输入" and the field's name when empty. */
  placeholder: '',
  /** Company name and code have length limits, and the code is typed in capitals. */
  enterpriseRules: true,
  enterpriseSearch: true,
  trimsMultiLine: true,
  /** A number field drops everything but digits and one point. */
  filtersNumbers: true,
  choiceTitlePrefix: '',
  /** A second tap takes a single choice back. */
  clearsSingleChoice: true,
  /** Empty cascade, know-way and tag fields show "-" whenever they cannot be edited. */
  dashWhenLocked: false,
  /** The cascade field's star stands before its name. */
  cascadeStarFirst: true,
  /** The know-way popup reopens at the level where it was left, unless a deep node is chosen. */
  keepsKnowWayLevel: true,
  /** A top know-way node without children can be chosen. */
  choosesTopKnowWay: false,
  /** The form's `callBack` also receives the chosen follow type, not only the phone field's customer. */
  followTypeCallsBack: true,
  tagsBySource: true,
  /** Quick phrases and pictures; the agents' pages switch them on by `enableFollowTools`. */
  followTools: true,
  followCounterMax: 2000,
  /** The next follow-up starts a day ahead and cannot lie in the past. */
  nextFollowAhead: true,
  pictureTapGuard: 1000,
  /** Resident ids are normalised, and a number that another customer holds gets a warning. */
  checksCardNo: true,
  /** Numbers are checked while they are typed, behind a loading mask, not only when the input is left. */
  checksPhoneOnInput: true,
  /** The project's permits decide on adding and removing numbers, also beside a locked one. */
  phonePermits: true,
  /** The phone field's record also carries the area code set last. */
  marksAreaCode: false,
}

export type FormRules = typeof consultant

const plain: FormRules = {
  ...consultant,
  placeholder: '请输入内容',
  enterpriseSearch: false,
  dashWhenLocked: true,
  followTypeCallsBack: false,
  followTools: false,
  nextFollowAhead: false,
  checksCardNo: false,
  checksPhoneOnInput: false,
  phonePermits: false,
}

export const formVariants = {
  consultant,
  desk: {
    ...plain,
    trimsMultiLine: false,
    tagsBySource: false,
    followCounterMax: 500,
    choosesTopKnowWay: true,
  },
  agent: {
    ...plain,
    enterpriseRules: false,
    filtersNumbers: false,
    choiceTitlePrefix: '添加',
    clearsSingleChoice: false,
    cascadeStarFirst: false,
    keepsKnowWayLevel: false,
    choosesTopKnowWay: true,
    pictureTapGuard: 500,
    marksAreaCode: true,
  },
} satisfies Record<string, FormRules>

export type FormVariant = keyof typeof formVariants

export const formRulesKey: InjectionKey<() => FormRules> = Symbol('form rules')
