/*
 * Assembles the recording page: it provides the shared detail, gathers the commands of composables
 * and parts in one object, and offers that object on the detail. The detail has to exist first
 * because the parts take it as their argument. While they are set up they also add their tabs,
 * kinds, floats and other entries to it.
 */
import type { Ref } from 'vue'
import type { Commands } from './commands'
import { provideVoiceDetail } from './context'
import checks from './parts/checks'
import comments from './parts/comments'
import liveReception from './parts/liveReception'
import pageActions from './parts/pageActions'
import recordingCenter from './parts/recordingCenter'
import share from './parts/share'
import sharing from './parts/sharing'
import staffVoice from './parts/staffVoice'
import summaries from './parts/summaries'
import visit from './parts/visit'
import { useOpening } from './useOpening'
import { usePlayback, type Player } from './usePlayback'
import { useRecording } from './useRecording'
import { useTranscript } from './useTranscript'
import { useVisitCards } from './useVisitCards'

/** Sets up the recording page. The type check reports a command that nothing offers. */
export function setUpVoiceDetail(player: Readonly<Ref<Player | null>>) {
  const detail = provideVoiceDetail()
  // If two sources return a command of the same name, the one spread later wins.
  const commands: Commands = {
    ...useRecording(),
    ...useTranscript(),
    ...usePlayback(player),
    ...useVisitCards(),
    ...useOpening(),
    ...checks(detail),
    ...comments(detail),
    ...liveReception(detail),
    ...pageActions(detail),
    ...recordingCenter(detail),
    ...share(detail),
    ...sharing(detail),
    ...staffVoice(detail),
    ...summaries(detail),
    ...visit(detail),
  }
  // Commands call one another through `detail.commands`, so the ones gathered here can be reached
  // that way only from this point on.
  detail.offer(commands)
  return detail
}
