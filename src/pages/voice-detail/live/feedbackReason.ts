import { cutText } from '@/utils/cutText'

/** The reasons offered; any other can be typed. */
export const reasonOptions = ['正常接待', '提醒延误']
export const reasonLength = 150

const words = (text: string) => text.split(/\s+/).filter(Boolean)
/** A word typed by hand counts too. */
export const isReasonChosen = (text: string, option: string) => words(text).includes(option)

export const withReason = (text: string, option: string) =>
  isReasonChosen(text, option) ? text : cutText([text.trim(), option].filter(Boolean).join(' '), reasonLength)
