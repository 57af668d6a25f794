import { showToast } from '@/platform/dialogs'
import { decimalOf } from './money'

const words = { 万: 10_000, 亿: 100_000_000 }

/**
 * What a number field holds after `typed` was typed or pasted: digits and one point. "3,280,000元" and full-width digits
 * are taken as meant, and "328万" too in a field of money, whose `unit` is worth so many yuan. What is no number is
 * refused, and the field keeps what it held `before`. A stored text such as "100～150" can still be edited.
 */
export function tidyDecimal(typed: string, before: string, unit?: 1 | 10_000): string {
  const plain = typed
    .normalize('NFKC')
    .replace(/。/g, '.')
    .replace(/[\s,¥]/g, '')
    .replace(/元$/, '')
  const [, digits, word] = /^(\d*\.?\d*)([万亿]?)$/.exec(plain) ?? []
  if (digits === undefined || (word && !(unit && decimalOf(digits)))) {
    if (!/^\d*\.?\d*$/.test(before)) return typed
    showToast('请输入数字')
    return before
  }
  const amount = word
    ? decimalOf(digits)!
        .times(words[word as keyof typeof words])
        .div(unit!)
        .toFixed()
    : digits
  // After a deletion, the next digit may belong in front of the zeros: 2000000, 000000, 3000000.
  return typed.length < before.length ? amount : withPlainStart(amount)
}

const withPlainStart = (digits: string) => digits.replace(/^0+(?=\d)/, '').replace(/^\./, '0.')

/** The text of a number field that has been left: without zeros in front, or a point whose decimals never came. */
export const finishedDecimal = (text: string) => withPlainStart(text).replace(/\.$/, '')

export function sizeText(bytes: number): string {
  if (bytes < 1024) return bytes ? `${bytes}B` : '0KB'
  const kilobytes = bytes / 1024
  return kilobytes < 1024 ? `${Math.round(kilobytes)}KB` : `${(kilobytes / 1024).toFixed(1)}MB`
}
