/*
 * Pins the more-action menus for combinations of page, role, stage and exemption. Each menu is
 * compared as one string of codes joined by spaces, so a changed order fails as much as a missing
 * or extra code.
 */
import { expect, it } from 'vitest'
import { detailOffers, managerOffers, olderDetailOffers, teamOffers } from './offers'

const all = {
  jointBtnPermissions: true,
  applyBtnState: true,
  hiddenCompletePermit: { enableFlag: true },
  cusTypePermit: { enterpriseCusEnable: true },
}
/**
 * Stage 1 with a hidden number meets the card's conditions for both lmkh and bqyh, which leaves
 * the permits and the role to decide.
 */
const followed = { cusStage: 1, ifHidePhone: 1 }
const exempt = { ...followed, exemptionLate: true }

it.each([
  [() => managerOffers(followed, all), 'szmyq yrljx yrgkc pkjy lmkh bqyh zdkh'],
  [() => managerOffers({ ...exempt, toppingFlag: 1 }, {}), 'qxmyq yrljx yrgkc pkjy qxzd'],
  [() => managerOffers({ cusStage: 2 }, all), 'pkjy zdkh'],
  [() => teamOffers(exempt, all, true), 'yrgkc yrljx pkjy lmkh bqyh zdkh'],
  [() => teamOffers({ cusStage: 3, ifHidePhone: 1 }, all, false), 'bqyh'],
  [() => detailOffers(followed, all, 'ZYGW'), 'bq editEnterprise yrgkc pkjy fqrc lmkh bqyh'],
  [() => detailOffers(exempt, all, 'XSJL'), 'yrgkc yrljx qxyq pkjy lmkh bqyh'],
  [() => detailOffers(exempt, all, 'TDJL'), 'yrgkc yrljx pkjy'],
  [() => detailOffers(followed, all, 'TDJL'), 'yrgkc yrljx pkjy lmkh bqyh'],
  [() => detailOffers({ cusStage: 0, ifHidePhone: 1 }, all, 'XSJL'), 'yrljx'],
  [() => olderDetailOffers(exempt, 'XSJL'), 'yrgkc yrljx qxyq'],
])('offers menu %#', (offers, ids) => expect(offers().join(' ')).toBe(ids))
