/*
 * Makes up people's names and mobile numbers from a `Chance` that the caller passes in, and hides
 * the middle of a number for display. The module keeps no state: the caller's `luck` decides the
 * results, so the number and order of draws are part of the behaviour. Nothing checks for
 * duplicates, so two calls may give the same name or number.
 */
import type { chance } from './random'

/**
 * Spreading the string gives one entry per character, so a surname of two characters can't be
 * added here; it would fall apart into two surnames.
 */
const surnames = [
  ...'王李张刘陈杨黄赵周吴徐孙马朱胡郭何林高罗郑梁谢宋唐许邓韩冯曹彭曾肖田董潘袁蔡蒋余杜叶程苏魏吕丁任卢姚沈钟姜崔谭陆范汪廖石金贾韦夏付方邹熊白孟秦江',
]
/**
 * Split at single spaces, so a doubled or trailing space would add an empty given name to the
 * list.
 */
const women =
  '婷雯 晓燕 佳怡 思琪 雨桐 静怡 梦瑶 欣然 丽娟 若曦 诗涵 慧敏 海燕 雪梅 秀兰 可馨 语嫣 一诺 玉洁 春华 倩 颖 琳 敏 蕾 婕 芸 岚'.split(
    ' ',
  )
const men =
  '志强 建国 浩然 宇轩 子墨 俊杰 明哲 天佑 文博 家豪 立新 海波 永宁 国栋 晨曦 思远 一鸣 少华 学文 德胜 磊 涛 斌 凯 峰 昊 睿 鹏'.split(
    ' ',
  )
/**
 * Each entry must have three digits: with the eight that `makePhone` adds, that makes the eleven
 * that `maskPhone` expects.
 */
const heads = [
  '130',
  '131',
  '135',
  '136',
  '137',
  '138',
  '139',
  '150',
  '151',
  '158',
  '159',
  '176',
  '180',
  '186',
  '188',
  '189',
  '199',
]

/**
 * Derived from the factory's return type, so it follows changes there; the import is for types
 * only and loads nothing at run time.
 */
type Chance = ReturnType<typeof chance>

/** gender: 1 man, 2 woman. */
export function makeName(luck: Chance) {
  // Drawn before the name because it selects the list of given names below. Each call draws three
  // times: gender, surname, given name.
  const gender: 1 | 2 = luck.is(0.46) ? 1 : 2
  return { gender, name: luck.pick(surnames) + luck.pick(gender === 1 ? men : women) }
}

/**
 * The padding keeps leading zeros: a draw of 42 after '138' gives '13800000042'. Without it the
 * number would be too short for the pattern in `maskPhone`, which would then return it unmasked.
 */
export const makePhone = (luck: Chance) =>
  luck.pick(heads) + String(luck.between(0, 99999999)).padStart(8, '0')

/** As lists and pages get it: the middle is hidden. */
export const maskPhone = (phone: string) => phone.replace(/^(\d{3})\d{4}(\d{4})$/, '$1****$2')
