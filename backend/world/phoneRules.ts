interface PhoneRules {
  /** 10 whole, 20 masked, 30 virtual numbers; all but the last when empty. */
  phoneMaskRuleList: number[]
  /** How virtual numbers are entered: 10 typed, 20 issued; both when empty. */
  virtualPhoneModeList: number[]
}

const byEstate: Record<string, PhoneRules> = {
  '1102': { phoneMaskRuleList: [10, 20, 30], virtualPhoneModeList: [] },
  // Whole numbers are not wanted here.
  '1103': { phoneMaskRuleList: [20, 30], virtualPhoneModeList: [20] },
}

/** What a project lets its people write down of a customer's number. */
export const phoneRules = (estateId: string): PhoneRules =>
  byEstate[estateId] ?? { phoneMaskRuleList: [], virtualPhoneModeList: [] }
