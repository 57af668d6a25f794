/*
 * Checks the small rules of the template pages with tables of inputs and expected values. The
 * cases go from where a template card leads, through the intent level switches, to the records a
 * check runs on and the reading of its result. Validation options also make a round trip: each is
 * turned into JSON, read back and must equal the first mapping.
 */
import { describe, expect, it } from 'vitest'
import { rebuildPayload } from '../check/checkPayloads'
import { parseResultJsonObject, resultMarkdown } from './effectCheckResult'
import { buildLevelRows, levelLimits, normalizeIntentLevelConfigs } from './intentLevelConfig'
import { templateRoute } from './templateList'
import { mapValidationSourceOption } from './validationOptions'
import { pageCountOf, sampleOption } from './validationSources'

describe('template centre', () => {
  // Draft status 1 still opens the editor, 2 and above the effect check. The last row has status 3
  // but opens the editor, because it is a staff template that is neither custom nor opened by a
  // manager.
  it.each([
    [{ draftStatus: 1, isCustom: 'true' }, false, 'edit?id=1&type=&isCanSupport=true'],
    [{}, false, 'edit?id=1&type=general&isCanSupport=false'],
    [{ draftStatus: 2, isCustom: 1 }, false, 'effect-check?id=1&isCustom=true'],
    [{ draftStatus: 3, level1Type: 'staff' }, true, 'effect-check?id=1&isCustom=false'],
    [
      { draftStatus: 3, level2Type: ['staff-comprehensive-summary'] },
      false,
      'edit?id=1&type=general&isCanSupport=false',
    ],
  ])('opens %j, manager %s', (fields, isManager, route) =>
    expect(templateRoute({ id: '1', templateName: '', ...fields }, isManager)).toBe(
      `/pages/template/${route}`,
    ),
  )
})

describe('intent levels', () => {
  // `a` becomes A and counts as enabled because it has no switch. A and B keep what was turned on
  // screen, C is off in the template, F isn't in it, and G comes in enabled, which leaves B and G.
  it('keeps turned switches, and takes letters shown later from the template', () => {
    const initial = normalizeIntentLevelConfigs([
      { level: 'a' },
      { level: 'C', enabled: false },
      { level: 'G' },
    ])
    const shown = buildLevelRows(5, initial)
    shown[0].enabled = false
    shown[1].enabled = true
    expect(buildLevelRows(7, initial, shown).flatMap(row => (row.enabled ? row.level : []))).toEqual([
      'B',
      'G',
    ])
  })

  // A minimum of 0 is falsy and so becomes the default 2, while -1 is a number and is raised to 0.
  // The maximum stays within 1 to 26.
  it.each([
    [0, 30, 2, 26],
    [-1, 'x', 0, 5],
    [1, -3, 1, 1],
  ])('brings the limits %s and %s into range', (minCount, maxCount, min, max) =>
    expect(levelLimits({ minCount, maxCount })).toEqual({ minCount: min, maxCount: max }),
  )
})

describe('validation records', () => {
  // The two durations sit on either side of the limit: 100000 is read as seconds, 100001 as
  // milliseconds and so as about 100 seconds. An unknown scene is mapped as a customer.
  it.each([
    ['note-summary', { id: 1, duration: 100000 }, { listMetaText: '27小时46分钟40秒' }],
    ['note-summary', { id: 1, duration: 100001 }, { listMetaText: '1分钟40秒' }],
    [
      'note-summary',
      { id: 1, visitCustomerList: [], customerName: '林晓', vorId: 5 },
      { name: '林晓', vorId: '5' },
    ],
    [
      'follow-summary',
      { lastFollowId: 2, followFrequency: 0, customer: { vorId: 5 } },
      { bizId: '2', vorId: '5', cardMetaText: '' },
    ],
    ['staff-comprehensive-summary', { userId: 3 }, { name: '销售3', avatarText: '销' }],
    ['meeting-summary', { audioId: 4 }, { name: '录音4' }],
    [
      'unheard-of',
      { vorId: 5, intentLevel: 'A' },
      { name: '客户5', cardMetaText: 'A级', cardSubText: '暂无手机号' },
    ],
  ])('maps a record of %s and reads its snapshot back', (scene, record, expected) => {
    const option = mapValidationSourceOption(scene, record)
    expect(option).toMatchObject(expected)
    // Passing through JSON mimics a stored snapshot. `sampleOption` maps its `rawData` afresh, so
    // equality shows that nothing depends on fields outside it.
    expect(sampleOption(scene, JSON.parse(JSON.stringify(option)))).toEqual(option)
  })

  it.each([
    [{ total: 45, size: 20 }, 3],
    [{ data: { pages: 2 } }, 2],
    [{}, 0],
    [null, 0],
  ])('counts the pages of %j', (data, count) => expect(pageCountOf(data)).toBe(count))
})

describe('effect check', () => {
  // The first argument has priority even when its text is empty; only the missing `llm` is filled
  // from the second.
  it('lets what the editor holds win, an emptied description too', () =>
    expect(rebuildPayload({ content: '' }, { content: '旧', llm: '提示', sceneCode: ' a ' })).toMatchObject({
      content: '',
      llm: '提示',
      level2Type: 'a',
    }))

  // A fenced block is preferred to an object earlier in the text. Unquoted keys, single quotes and
  // a trailing comma are accepted, but an array isn't a record.
  it.each([
    ['{"level":"B"} 例如 ```JSON\n{"level":"A"}\n```', { level: 'A' }],
    ["结论：{level: 'A',} 完", { level: 'A' }],
    ['[1]', undefined],
    ['没有结果', undefined],
  ])('reads the result %j', (text, record) => expect(parseResultJsonObject(text)).toEqual(record))

  // Known keys get a Chinese label, and Chinese keys stay. An unknown English key such as
  // `riskNote` is dropped while its value remains, and an empty list leaves no line.
  it('shows no English field name of a result', () => {
    const result = {
      level: 'A',
      riskNote: '预算未定',
      跟进建议: ['送户型图'],
      tags: [],
      detail: { reason: '复访两次', next_step: ['约看样板间', { owner: '小周' }] },
    }
    expect(resultMarkdown(result)).toBe(
      [
        '- **等级**：A',
        '- 预算未定',
        '- **跟进建议**：',
        '  - 送户型图',
        '- **判断依据**：复访两次',
        '- 约看样板间',
        '- 小周',
      ].join('\n'),
    )
  })
})
