/*
 * Runs the shared form checks on an essay, whose text box appears in a dialog after the first edit
 * button is tapped.
 */
import { describeEditForms } from './forms'

describeEditForms('consultant', [
  {
    name: 'essay',
    route: '/qvapp-aicard/essay/myEssay',
    open: phone => phone.top.getByRole('button', { name: '点击编辑' }).first().tap(),
    field: phone => phone.top.getByRole('dialog').getByRole('textbox'),
    isRequired: true,
    request: '/contribute/edit',
    record: ['/ai-voice/app/essay/contribute/page', { page: 1, size: 1, status: 0 }],
    at: 'essay',
  },
])
