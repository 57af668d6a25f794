/**
 * Builds a conversation id from the agent's initials, the end of the business key and a hash of
 * all scope parts; the first two are for reading, the hash tells scopes apart.
 */
export type ConversationScope = Partial<
  Record<'agentId' | 'tenantId' | 'estateId' | 'userId' | 'customerId' | 'bizId', unknown>
>

const trimUnderscores = (text: string) => text.replace(/^_+|_+$/g, '')

export const sanitizeAgentKey = (value: unknown, fallback = 'empty') =>
  trimUnderscores(String(value ?? '').replace(/[^A-Za-z0-9-]+/g, '_')) || fallback

function fnv1a(text: string) {
  let hash = 2166136261
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 16777619)
  // Seven base-36 digits hold any unsigned 32-bit value, so the padded hash has a fixed width.
  return (hash >>> 0).toString(36).padStart(7, '0')
}

/** The same scope names the same conversation on every device. */
export function agentConversationId(scope: ConversationScope): string {
  const agent = sanitizeAgentKey(scope.agentId, 'agent')
  const business = sanitizeAgentKey(scope.customerId || scope.bizId, 'biz')
  const owner = [
    sanitizeAgentKey(scope.tenantId, 'tenant'),
    sanitizeAgentKey(scope.estateId, 'estate'),
    sanitizeAgentKey(scope.userId, 'user'),
  ]
  // "customer-assistant" gives "ca".
  const initials = agent
    .split(/[_-]+/)
    .map(word => word.charAt(0))
    .join('')
    .slice(0, 8)
  const tail = trimUnderscores(business.slice(-18))
  // Uses the full keys, so two businesses with the same last 18 characters still differ.
  const hash = fnv1a([agent, ...owner, business].join('|'))
  return ['na', initials || 'agent', tail || 'biz', hash].join('_').slice(0, 64)
}
