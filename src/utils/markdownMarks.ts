const hidden = 0xeb00

/** Moves the marks of a text to characters that mean nothing to markdown, until `showMarks` moves them back. */
export const hideMarks = (text: string) =>
  text.replace(/[!-~]/g, mark => String.fromCharCode(hidden + mark.charCodeAt(0)))
export const showMarks = (text: string) =>
  text.replace(/[\ueb21-\ueb7e]/g, mark => String.fromCharCode(mark.charCodeAt(0) - hidden))

const address = '(?:[A-Za-z][\\w+.-]+:|[/#.]|[\\w./-]+\\.[a-z]{2,})'
const textMarks = new RegExp(
  [
    '(?:^|\\s)(?:>(?=[\\d=])|~{3,}|\\*{4,})', // ">300万", "~~~", "**** 6620"
    '[>^]_[<^]', // "^_^"
    '<(?!BR|HR)([A-Z][A-Za-z]*\\d*)>(?![^<]*</\\1>)', // "<VIP>"
    `\\](?=\\((?!<?${address}))`, // "[三房](118㎡)"
  ].join('|'),
  'gm',
)

/** Hides what people and models write as text, though markdown has a meaning for it. */
export const hideTextMarks = (markdown: string) => markdown.replace(textMarks, hideMarks)

const surnames =
  '王李张刘陈杨黄赵吴周徐孙马朱胡郭何林罗梁郑谢宋唐许邓冯韩曹彭萧蔡潘袁董叶杜程苏魏吕丁沈姚卢傅姜崔谭廖范汪陆贾韦夏邹熊孟秦薛侯段郝孔邵贺龚'
/** A surname whose given name is masked, as in "客户张**". Other words that end in one don't match. */
const surname = new RegExp(
  `(?:^|[^\\p{L}\\p{N}]|[和与及由给对向请约带户客问售偶]|业主|经理|系人)[${surnames}]$`,
  'u',
)

/**
 * Whether the run of "*", "_" or "~" from `start` to `end` can begin or end emphasis. Chinese has no blanks,
 * so "**" can do so within a line. Masked numbers and names, products and blanks to fill in are text.
 */
export function emphasisAt(text: string, start: number, end: number): { opens: boolean; closes: boolean } {
  const before = text.slice(Math.max(0, start - 3), start)
  const after = text.slice(end, end + 2)
  const [isAfterDigit, isBeforeDigit] = [/\d$/.test(before), /^\d/.test(after)]
  const isMasked = end - start > 3 ? isAfterDigit || isBeforeDigit : isAfterDigit && isBeforeDigit
  if (isMasked) return { opens: false, closes: false }

  const isStrong = text[start] === '*' && end - start > 1
  const isWithinWord = isStrong
    ? (/[a-z]$/i.test(before) && /^[a-z]/i.test(after)) || surname.test(before)
    : /[\p{L}\p{N}\p{So}\p{Pe}\p{Pf}%]$/u.test(before)
  return {
    // A masked amount, as in "总价**万", isn't bold either.
    opens: !isWithinWord && /^(?![万元亿](?!\p{L}))[^\s\p{Pe}\p{Pf}、，。；：！？…,.;:!?]/u.test(after),
    closes: /[^\s\p{Ps}\p{Pi}]$/u.test(before) && (isStrong || !/^[\p{L}\p{N}\p{Ps}\p{Pi}]/u.test(after)),
  }
}
