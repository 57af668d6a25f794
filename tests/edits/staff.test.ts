/*
 * Edits the suggestion in a voice session's analysis as a manager, and allows only the analysis
 * version to change beside it.
 */
import { describeEditForms } from './forms'

const session = '/9001/detail/voice-sessions/490001'

describeEditForms('manager', [
  {
    name: 'analysis of a voice session',
    route: '/qvapp-sales-center/pages/staff/voice-detail/index?targetUserId=9001&sessionId=490001',
    open: phone => phone.top.getByRole('button', { name: /^编辑/ }).last().tap(),
    // The dialog must hold a single text box, since waiting for several matches fails.
    field: phone => phone.top.getByRole('dialog').getByRole('textbox'),
    isRequired: true,
    request: `${session}/analysis`,
    record: `/staff/app/sales-center/staff${session}`,
    at: 'improvementSuggestion',
    changes: ['analysisVersion'],
  },
])
