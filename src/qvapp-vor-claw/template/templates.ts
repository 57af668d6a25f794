/*
 * Converts template records into the form that the pages show and search. `normalizeTemplate`
 * fills the gaps, translates visibility codes and rebuilds the project choice from the stored
 * ranges; `templateMatches` then looks for a keyword in the results.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { isFoundBy } from '@/utils/highlight'
import { sameId } from '@/utils/ids'
import type { TemplateRecord } from './api'
import { joinNames, type ClawOrgNode } from './orgTree'

export const visibilities = [
  { value: 'private', code: 0, label: '仅自己' },
  { value: 'public', code: 1, label: '所有人' },
  { value: 'specified', code: 2, label: '指定项目' },
]

export function normalizeTemplate(record: TemplateRecord, userId: unknown) {
  const { visibility } = record
  const prompt = record.prompt ?? ''
  const userName = record.userName ?? ''
  // The ranges name projects only, so `orgData` below has no regions, and is null if there are no
  // ranges.
  const projects = listOf(record.ranges).map((range): ClawOrgNode => ({
    id: String(range.estateId),
    name: range.estateName ?? '',
    type: 3,
    parentId: String(range.tenantId ?? ''),
  }))
  // The record is spread first so that the cleaned fields replace the raw ones. Visibility text is
  // kept as it is, code 2 becomes 'specified', and null or an unknown code falls back to
  // 'private', the narrowest.
  return {
    ...record,
    title: record.title ?? '',
    prompt,
    description: prompt,
    userName,
    author: userName,
    visibility:
      typeof visibility === 'string'
        ? visibility
        : (visibilities.find(({ code }) => code === visibility)?.value ?? 'private'),
    isOfficial: record.sourceType === 1,
    isOwner: sameId(record.userId, userId),
    orgData: projects.length ? { regions: [], projects, endOrg: projects } : null,
    selectedOrgName: joinNames(projects),
  }
}

export type ClawTemplate = ReturnType<typeof normalizeTemplate>

export const templateMatches = ({ title, prompt, author }: ClawTemplate, keyword: string) =>
  [title, prompt, author].some(text => isFoundBy(keyword, text))
