/** Every form that edits a record: what nobody touches stays, and what is emptied is empty. */
import { isDeepStrictEqual } from 'node:util'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import type { Account } from '../../backend/tour'
import { appUrl, openPhone, type Phone } from '../phone'

/** A row of the table. The field is filled, kept by a save without a change, and emptied again. */
export interface EditForm {
  /** Of the form, as people call it. */
  name: string
  route: string
  /** The way from the page to the form, if it isn't the page itself. */
  open?(phone: Phone): Promise<unknown>
  /** The field that is emptied: its label, or the way to it. */
  field: string | ((phone: Phone) => ReturnType<Phone['top']['locator']>)
  /** What it takes, if not the sample text. */
  text?: string
  /** It can't be emptied. */
  isRequired?: boolean
  /** The button that takes over the text, where the field lies in a popup of its own. */
  confirm?: string
  /** The button that saves: "保存" by default. */
  save?: string
  /** A part of the address of the request that saves. */
  request: string
  /** Where the back end tells the record: a path, for POST with its body. */
  record: string | [path: string, body: object]
  /** The field's key in the record, or its name in a list of fields. */
  at: string
  /** Keys that every save changes, such as the time of the last one. */
  changes?: string[]
}

const sample = '学区、三房,靠近地铁'

/** The paths to what differs, entries of a list by their name or id. What was not there before doesn't count. */
export function differences(before: any, after: any, path: string[] = []): string[] {
  if (before === undefined || isDeepStrictEqual(before, after)) return []
  const isNested = [before, after].every(value => typeof value === 'object' && value !== null)
  if (!isNested) return [path.join('.')]
  const [from, to] = [before, after].map(value => (Array.isArray(value) ? byName(value) : value))
  return Object.keys(from).flatMap(key => differences(from[key], to[key], [...path, key]))
}
const byName = (list: any[]) =>
  Object.fromEntries(
    list.map((one, at) => [one?.tagName ?? one?.fieldName ?? one?.name ?? one?.id ?? at, one]),
  )

/** The field's value in the record, however deep it lies there. */
function valueOf(record: any, at: string): unknown {
  if (typeof record !== 'object' || record === null) return undefined
  const entries = Object.entries(Array.isArray(record) ? byName(record) : record)
  return (
    entries.find(([key]) => key === at)?.[1] ??
    entries.map(([, value]) => valueOf(value, at)).find(value => value !== undefined)
  )
}

/** Asks the back end for a record, as the phone's user. */
export async function readRecord(phone: Phone, record: EditForm['record']) {
  const [path, body] = [record].flat() as [string, object?]
  const token = await phone.page.evaluate(() => JSON.parse(localStorage.getItem('app:_HLV_TOKEN')!))
  const options = { headers: { 'x-auth-token': token } }
  const response = body
    ? await phone.page.request.post(appUrl(path), { ...options, data: body })
    : await phone.page.request.get(appUrl(path), options)
  const { code, data, msg } = await response.json()
  expect(`${code} ${msg ?? ''}`, path).toMatch(/^0 /)
  return data
}

export function describeEditForms(as: Account, forms: readonly EditForm[]) {
  let phone: Phone
  beforeAll(async () => void (phone = await openPhone({ as })))
  afterAll(() => phone.close())

  /** Opens the form, changes the field if there is a text, and saves. Returns what has changed beside the field. */
  async function save(form: EditForm, text?: string) {
    const { open, field, confirm, changes = [], at } = form
    await phone.visit(form.route)
    await open?.(phone)
    const input =
      typeof field === 'string' ? phone.top.getByLabel(field, { exact: true }).last() : field(phone)
    await input.waitFor()
    const before = await readRecord(phone, form.record)
    if (text !== undefined) await input.fill(text)
    const tap = (name: string) => phone.top.getByRole('button', { name, exact: true }).last().tap()
    if (confirm) await tap(confirm)
    const saved = phone.page.waitForResponse(
      response => response.url().includes(form.request) && response.request().method() !== 'GET',
    )
    await tap(form.save ?? '保存')
    expect(String((await (await saved).json()).code)).toBe('0')
    const after = await readRecord(phone, form.record)
    const own = text === undefined ? changes : [...changes, at]
    return {
      others: differences(before, after).filter(path => !own.some(name => `.${path}.`.includes(`.${name}.`))),
      value: JSON.stringify(valueOf(after, at) ?? ''),
    }
  }

  describe.each(forms)('$name', form => {
    const { text = sample } = form
    it('keeps what nobody touches, and empties what was emptied', async () => {
      const filled = await save(form, text)
      expect(filled).toEqual({ others: [], value: expect.stringContaining(text) })
      expect(await save(form)).toEqual(filled)
      if (form.isRequired) return
      expect(await save(form, '')).toEqual({ others: [], value: expect.not.stringContaining(text) })
    })
  })
}
