/*
 * Fetches the skill list, the prompt templates and the managed organisations, and stores new
 * templates. The record types leave nearly every field optional or nullable, as the services may
 * omit them; `readSkillRegistry`, `normalizeTemplate` and `buildOrgTree` turn such records into
 * shapes with the gaps filled.
 */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { clawJsonHeaders, clawServiceBase, quietly } from '../composables/clawRequest'

const clawTemplateBase = '/template-center'
/** Sets the workspace's prompt templates apart from the summary templates of the same service. */
const templateType = 'VORCLAW'

export interface SkillRecord {
  id?: string | number
  name?: string
  alias?: string
  description?: string
  altDescription?: string
  ownerType?: string
}
export const fetchSkills = (projectId: string) =>
  GET<SkillRecord[]>({ ...quietly, url: `${servicePrefixes.WCSKILL}/skills`, params: { projectId } })

export interface TemplateRange {
  estateId: string
  estateName?: string | null
  tenantId?: string | null
}
export interface TemplateRecord {
  id: string
  title?: string | null
  prompt?: string | null
  visibility?: number | string | null
  userId?: string | null
  userName?: string | null
  /** 1 official, 0 community. */
  sourceType?: number
  ranges?: TemplateRange[] | null
}
/**
 * Asks for a single page, number 0, of up to 100 templates and doesn't follow up with further
 * ones. Both the answer and its `content` can be missing.
 */
export const fetchTemplates = (sourceType: number, keyword: string) =>
  POST<{ content?: TemplateRecord[] } | null>({
    url: `${clawTemplateBase}/app/templates/page-with-order`,
    header: clawJsonHeaders,
    params: { page: 0, size: 100, sourceType, templateType, keyword },
  })

/**
 * The projects go out as `relations`, whereas a `TemplateRecord` lists them as `ranges`.
 * `templateType` stands after the spread, so a field of that name in `template` can't replace it.
 */
export const postTemplate = (template: {
  title: string
  prompt: string
  visibility: number
  relations: TemplateRange[]
}) =>
  POST({
    url: `${clawTemplateBase}/templates/community`,
    header: clawJsonHeaders,
    params: { ...template, templateType },
  })

export interface ManagedOrg {
  tenantId?: string
  tenantName?: string
  estates?: { estateId?: string; estateName?: string }[] | null
}
export const fetchManagedOrgs = () =>
  GET<ManagedOrg[] | null>({ url: `${clawServiceBase}/app/reports/get-managed-orgs` })
