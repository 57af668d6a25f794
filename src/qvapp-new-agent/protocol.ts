/** Values agreed with the agent service. The local back end imports this file too. */

export const protocolVersion = '1.0'

export const cardTypes = {
  comment: 'employee_comment',
  scopeSwitch: 'employee_assistant_scope_switch',
  comparison: 'employee_comparison',
} as const

export const entryModes = ['self', 'manager_employee_detail', 'manager_standalone'] as const
export type EmployeeAssistantEntryMode = (typeof entryModes)[number]

export const agentIds = { employee: 'employee_growth', customer: 'customer-assistant' } as const

/** Sent with HTTP 409 when the conversation already has an active run. */
export const conflictCode = 'RUN_ACTIVE'
