import { AppConfig } from '@/config/baseUrl'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export function buildReportRunStreamUrl(
  threadId?: string,
  config: Record<string, unknown> = AppConfig,
): string {
  if (!threadId) throw new Error('缺少threadId')
  const base = [config.reportAgent, config['report-agent'], config.vorane].find(
    (value): value is string => typeof value === 'string' && value !== '',
  )
  // The id comes from the route, and the request carries the token: it must not change the path.
  const thread = encodeURIComponent(threadId)
  return `${(base ?? '').replace(/\/$/, '')}${servicePrefixes.REPORTAIAGENT}/threads/${thread}/runs/stream`
}
