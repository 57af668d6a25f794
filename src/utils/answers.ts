/**
 * The answer to a choice or tree field is its list of structures. Servers send it as structures, ids, texts or a mix of
 * them; every page reads it here.
 */
import { splitList, textOf, trimmedText } from './looseFields'

/** A chosen option, or the text of "其他". */
export interface ValueStruct {
  /** Of a tree's leaf also the ids from the top down. Empty where only the text is known. */
  valueId: string
  value: string
  isOther: 0 | 1
  /** The AI has proposed it. */
  aiRecall?: unknown
}

export interface AnswerOption {
  id?: any
  value?: any
  label: string
  /** Of a leaf: the names from the top down, which make its label. */
  path?: readonly string[]
  /** 0: not offered any more. */
  status?: number
}

export interface StoredAnswer {
  valueStructs?: readonly ValueStruct[] | null
  valueId?: unknown
  value?: unknown
  /** What was typed for "其他". */
  otherValue?: unknown
}

export interface AnswerKind {
  isMultiple: boolean
  isTree?: boolean
  /** Texts that no option has were typed for "其他". */
  takesText: boolean
}

/** Servers write the other choice in either case. */
export const isOtherId = (id: unknown) => textOf(id).toLowerCase() === 'other'
export const isTyped = ({ isOther }: Pick<ValueStruct, 'isOther'>) => Number(isOther) === 1
export const typedText = (structs: readonly ValueStruct[]) =>
  structs
    .filter(isTyped)
    .map(({ value }) => value)
    .join(',')

export const lastOf = (path: unknown) => textOf(path).split('/').at(-1)!

const joints = [',', '、', '|', ';']
/** People type these too, so they only join where all parts are names. */
const typedJoints = ['，', '；']

/** Letter case counts only where options differ in nothing else. */
const withId = <O extends AnswerOption>(options: readonly O[], id: string) =>
  options.find(option => textOf(option.id) === id) ??
  options.find(option => textOf(option.id).toLowerCase() === id.toLowerCase())

/** The options that a text may mean: several where leaves of different branches share a name. */
export function optionsNamed<O extends AnswerOption>(options: readonly O[], text: string): O[] {
  const branch = text.split('/').at(-2)!
  const isJoined = [...joints, ...typedJoints].some(joint => text.includes(joint))
  const hasBranch = options.some(({ path }) => path?.slice(0, -1).includes(branch))
  const tests: ((option: O) => unknown)[] = [
    ({ label }) => label === text,
    ({ value }) => textOf(value) === text,
    ({ path, label }) => path && label.endsWith(`/${text}`),
    // A branch that is not there any more may have a new name. One that is there has lost the leaf.
    ({ path }) => !isJoined && path?.at(-1) === lastOf(text) && (!hasBranch || path.includes(branch)),
  ]
  for (const test of text ? tests : []) {
    const found = options.filter(test)
    const inUse = found.filter(({ status }) => status !== 0)
    const named = inUse.length ? inUse : found
    if (named.length)
      return named.filter((one, at) => named.findIndex(({ label }) => label === one.label) === at)
  }
  return []
}

/** The option that a part of an answer stands for; none where the project has removed it, or several share its name. */
export function optionOf<O extends AnswerOption>(options: readonly O[], struct: ValueStruct): O | undefined {
  if (isTyped(struct)) return undefined
  const id = textOf(struct.valueId)
  const value = textOf(struct.value)
  const named = optionsNamed(options, value)
  if (!id) return named.length === 1 ? named[0] : undefined
  return (
    withId(options, id) ??
    options.find(option => option.path && textOf(option.id) === lastOf(id)) ??
    named.find(({ label }) => label === value)
  )
}

// texts

const mark = '其他-'
const withoutMarks = (text: string) => text.replace(/(^|[,、，])其他-(?=.)/g, '$1')

interface TextPart {
  text: string
  isName?: boolean
}

/** Names may hold the mark that joins them, and a typed text anything. It stands last, sometimes after "其他-". */
function partsJoinedBy(joint: string | undefined, text: string, isName: (text: string) => boolean) {
  const pieces = joint ? text.split(joint) : [text]
  const textFrom = (from: number, to?: number) => pieces.slice(from, to).join(joint).trim()
  const parts: TextPart[] = []
  let isMarked = false
  let typedFrom = 0
  for (let at = 0; at < pieces.length && !isMarked; at++) {
    let end = pieces.length
    while (end > at && !isName(textFrom(at, end))) end--
    isMarked = end === at && textFrom(at).startsWith(mark)
    if (end === at) continue
    parts.push({ text: textFrom(typedFrom, at) }, { text: textFrom(at, end), isName: true })
    typedFrom = end
    at = end - 1
  }
  parts.push({ text: textFrom(typedFrom) })
  // An option may be named like a marked text, so names count double.
  return { parts, score: 2 * parts.filter(part => part.isName).length + Number(isMarked) }
}

/** The values that a text joins, always with one and the same mark. */
function partsOfText(text: string, isName: (text: string) => boolean, isMultiple: boolean): TextPart[] {
  const isJoint = (joint: string) =>
    joints.includes(joint) ? text.includes(joint) : text.split(joint).every(part => isName(part.trim()))
  const { parts } = [undefined, ...[...joints, ...typedJoints].filter(joint => isMultiple && isJoint(joint))]
    .map(joint => partsJoinedBy(joint, text, isName))
    .reduce((best, other) => (other.score > best.score ? other : best))
  return parts.map(part => (part.isName ? part : { text: withoutMarks(part.text) })).filter(part => part.text)
}

/** The names that a text joins, those of removed options too. */
export const namesIn = (text: string, names: readonly string[]) =>
  partsOfText(text, name => names.includes(name), true).flatMap(part =>
    part.isName ? part.text : part.text.split(','),
  )

// reading

/** The answer, whichever of its fields the server has filled. The others may be null, empty or absent. */
export function readAnswer(
  stored: StoredAnswer,
  options: readonly AnswerOption[],
  { isMultiple, isTree = false, takesText }: AnswerKind,
): ValueStruct[] {
  const structs = (stored.valueStructs ?? []).filter(
    one => one.valueId || trimmedText(one.value) || isTyped(one),
  )
  const listOf = (joined: unknown) => splitList(isTree ? textOf(joined).replaceAll('|', ',') : joined)
  const ids = listOf(stored.valueId)
  const value = trimmedText(stored.value)
  const typed = typedText(structs) || trimmedText(stored.otherValue)

  const typedPart = (text: string): ValueStruct => ({ valueId: 'other', value: text, isOther: 1 })
  function fromText(text: string): ValueStruct[] {
    const isName = (part: string) => optionsNamed(options, part).length > 0
    return partsOfText(text, isName, isMultiple).map(part => {
      if (takesText && !part.isName) return typedPart(part.text)
      // A leaf's name may stand for several, so leaves keep their text.
      const [option] = isTree ? [] : optionsNamed(options, part.text)
      return { valueId: textOf(option?.id), value: option?.label ?? part.text, isOther: 0 }
    })
  }
  /** Texts of removed options stand in the value, before what was typed. */
  function fromIds(): ValueStruct[] {
    const own = ids
      .filter(id => !isOtherId(id))
      .map(valueId => ({ valueId, name: withId(options, valueId)?.label }))
    const names = own.flatMap(({ name }) => name ?? [])
    const read = (text: string) => partsOfText(text, name => names.includes(name), isMultiple)
    const isWhole = (parts: TextPart[]) => names.every(name => parts.some(({ text }) => text === name))
    // Some texts name the other choice first.
    const parts = [read(value), read(withoutMarks(value))].find((one, at) => at || isWhole(one))!
    const rest = parts.flatMap(({ text, isName }) => (isName ? [] : text.split(',')))
    const hasOther = own.length < ids.length || Boolean(typed)
    const removed = own.filter(({ name }) => name === undefined)
    const known = own.map(({ valueId, name }): ValueStruct => {
      const isLast = valueId === removed.at(-1)?.valueId && !hasOther
      return { valueId, value: name ?? rest.splice(0, isLast ? rest.length : 1).join(','), isOther: 0 }
    })
    // The ids may leave out the other choice. A text without the chosen names belongs to another answer.
    const text = typed || (hasOther || isWhole(parts) ? rest.join(',') : '')
    return text || hasOther ? [...known, typedPart(text)] : known
  }
  function fromTreeIds(): ValueStruct[] {
    const texts = isMultiple ? listOf(value) : [value]
    const textOfLeaf = (valueId: string, at: number) =>
      texts.length === ids.length ? texts[at] : optionOf(options, { valueId, value: '', isOther: 0 })?.label
    return ids.map((valueId, at) => ({ valueId, value: textOfLeaf(valueId, at) ?? '', isOther: 0 }))
  }

  if (structs.length && structs.filter(one => one.valueId || isTyped(one)).length >= ids.length)
    return structs.flatMap(one => (one.valueId || isTyped(one) ? one : fromText(textOf(one.value))))
  if (ids.length) return isTree ? fromTreeIds() : fromIds()
  const isInText = typed && value.endsWith(typed)
  const parts = fromText(isInText ? value.slice(0, -typed.length).replace(/[,、|;]?\s*(其他-)?$/, '') : value)
  const own = parts.filter(
    ({ valueId, isOther }, at) =>
      !isOther && (!valueId || parts.findIndex(one => one.valueId === valueId) === at),
  )
  const text = [typedText(parts), typed].filter(Boolean).join(',')
  return text ? [...own, typedPart(text)] : own
}
