/*
 * Loads a customer's tracks and keeps the list, filter, fold and active track in step with one
 * another. The list, filter, fold flag and active key are the state; visible, displayed and hidden
 * tracks are computed from them, so the order of writes matters: new tracks go in first, then the
 * filter is fitted to them, then a track is activated. The first load and later refreshes share
 * one fetch, in which only the newest call may deliver. Saving types by hand changes the list
 * locally and then refreshes it.
 */
import { computed, ref, shallowRef } from 'vue'
import { updateTrackLevel2Types } from '@/api/customerTodoApi'
import { getCustomerTracks } from '@/api/customerTrackApi'
import { getLunexVisit } from '@/api/speechModelApi'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import type { VisitRecord } from '../state'
import { reconcileSelection, trackFilterOptions, visibleTrackOptions } from './trackFilter'
import type { TrackFilterSelection } from './trackFilter'
import { chooseActiveTrack, collapsedTracks, isMedicalBeauty, isOverall } from './tracks'
import { normalizeTrackOptions, visitRecordOf, type CustomerTrack } from './tracks'

const mostUnfolded = 3

/**
 * Tracks of another kind, or without an id, pass through without a request. A failed lookup is
 * reported and the track kept as it was, so one bad answer doesn't cost the whole list.
 */
async function hydrateMedicalBeautyVisitSpecial(track: CustomerTrack): Promise<CustomerTrack> {
  if (!isMedicalBeauty(track) || !track.id) return track
  const { error, data } = await getLunexVisit({ id: track.id })
  if (error) reportError('state of the consultation', error, track.id)
  const visitSpecial = data?.visit?.visitSpecial ?? data?.visitSpecial
  // Only null and undefined count as no answer: a value such as false or 0 still replaces the one
  // in the track.
  return visitSpecial == null ? track : { ...track, visitSpecial }
}

/** A customer's tracks with their filter, fold and active track. */
export function useTracks(vorId: () => string, onVisitRecordChange: (record: VisitRecord) => void) {
  // Shallow: a change shows only when the whole array is replaced, never by editing a track in
  // place.
  const trackOptions = shallowRef<CustomerTrack[]>([])
  const trackFilterSelectedMap = shallowRef<TrackFilterSelection>({})
  const activeTrackKey = ref('')
  const showAllTracks = ref(false)
  const trackLoading = ref(false)
  const trackError = ref('')
  const latest = useLatest()

  const filterOptions = computed(() => trackFilterOptions(trackOptions.value))
  const visibleTracks = computed(() => visibleTrackOptions(trackOptions.value, trackFilterSelectedMap.value))
  const displayedTracks = computed(() =>
    showAllTracks.value ? visibleTracks.value : collapsedTracks(visibleTracks.value, trackOptions.value),
  )
  const hiddenCount = computed(() => Math.max(0, visibleTracks.value.length - displayedTracks.value.length))
  const activeTrack = computed(() => trackOptions.value.find(({ key }) => key === activeTrackKey.value))

  function store(tracks: CustomerTrack[]) {
    trackOptions.value = tracks
    onVisitRecordChange(visitRecordOf(tracks))
  }

  /** Returns undefined when a newer load has started. */
  async function fetchTracks() {
    const isLatest = latest.begin()
    const { error, data } = await getCustomerTracks({ vorId: vorId() })
    const tracks = await Promise.all(
      normalizeTrackOptions(error ? [] : data).map(hydrateMedicalBeautyVisitSpecial),
    )
    if (!isLatest()) return
    // Must run before the loading flag is cleared. A failed first load, or a failure while an
    // error is already showing, sets the text; a failed refresh over a good list leaves it empty
    // and is told by a toast instead.
    trackError.value = error && (trackLoading.value || trackError.value) ? failureText(error) : ''
    trackLoading.value = false
    return { error, tracks }
  }

  async function initTrack() {
    if (!vorId()) return
    trackFilterSelectedMap.value = {}
    trackLoading.value = true
    const loaded = await fetchTracks()
    // A newer load has taken over and settles the loading flag and the list itself.
    if (!loaded) return
    if (loaded.error) reportError('track', loaded.error)
    store(loaded.tracks)
    // Three tracks start unfolded, four start folded.
    showAllTracks.value = loaded.tracks.length <= mostUnfolded
    activeTrackKey.value = loaded.tracks.at(-1)?.key ?? ''
  }

  function activate(track?: CustomerTrack) {
    activeTrackKey.value = track?.key ?? ''
    // The track is looked up by identity, so it has to come from the current list. One hidden by
    // the fold unfolds the list, or the active track would be out of sight.
    if (track && !displayedTracks.value.includes(track)) showAllTracks.value = true
  }

  /** Returns whether it succeeded. */
  async function refreshCommunicationTrack({ selectNewVisit = false } = {}) {
    if (!vorId()) return false
    // Taken before the load, because storing the new list replaces the keys that tell old visits
    // from new ones.
    const knownKeys = new Set(trackOptions.value.map(({ key }) => key))
    const loaded = await fetchTracks()
    if (!loaded) return false
    if (loaded.error) {
      reportError('track', loaded.error)
      showToast('刷新来访轨迹失败，请稍后重试')
      return false
    }
    store(loaded.tracks)
    // The options are already those of the new list here, since it was stored just above.
    trackFilterSelectedMap.value = reconcileSelection(trackFilterSelectedMap.value, filterOptions.value)
    if (loaded.tracks.length <= mostUnfolded) showAllTracks.value = true
    activate(
      chooseActiveTrack(visibleTracks.value, activeTrackKey.value, selectNewVisit ? knownKeys : undefined),
    )
    return true
  }

  function handleConfirmTrackFilter(selection: TrackFilterSelection) {
    trackFilterSelectedMap.value = selection
    const visible = visibleTracks.value
    // The active track stays if the filter still shows it; otherwise an overall track is taken,
    // then the first visible one. With nothing visible the key becomes empty.
    activate(visible.find(track => track === activeTrack.value) ?? visible.find(isOverall) ?? visible[0])
  }

  /** Returns whether the types were saved. */
  async function handleConfirmManualLevel2Popup({
    selected,
    trackKey,
  }: {
    selected: string[]
    trackKey: string
  }) {
    const track = trackOptions.value.find(({ key }) => key === trackKey)
    if (!track?.id) return false
    const level2Types = selected.filter(Boolean)
    if (!level2Types.length) {
      showToast('请选择沟通类型')
      return false
    }
    try {
      const { id, type = '', level1TypeV2Code: level1Type = '' } = track
      await updateTrackLevel2Types({ vorId: vorId(), id, type, level1Type, level2Types })
    } catch (error) {
      reportError('saving the communication type', error)
      showToast(failureText(error, '提交失败'))
      return false
    }
    const known = [...(track.candidateLevel2V2Type ?? []), ...(track.level2TypeV2 ?? [])]
    // Candidates come first, so their entry wins when both lists hold a code. A code found in
    // neither is kept as a bare code.
    const level2TypeV2 = level2Types.map(code => known.find(type => type.code === code) ?? { code })
    trackOptions.value = trackOptions.value.map(one =>
      one.key === trackKey ? { ...one, level2TypeV2 } : one,
    )
    // The outcome isn't used: the types are saved by now, and the list above already shows them.
    await refreshCommunicationTrack()
    showToast('已更新')
    return true
  }

  return {
    trackOptions,
    trackFilterSelectedMap,
    activeTrackKey,
    activeTrack,
    showAllTracks,
    trackLoading,
    trackError,
    filterOptions,
    displayedTracks,
    hiddenCount,
    initTrack,
    refreshCommunicationTrack,
    handleConfirmTrackFilter,
    handleConfirmManualLevel2Popup,
  }
}
