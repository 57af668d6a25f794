import { usePage } from '@/platform/pages'
import { goBackOrHome } from './goBackOrHome'

/** For a back button outside `PageLayout`'s own bar: it does what the phone's back does, and asks what that asks. */
export function useBackButton() {
  const page = usePage()
  return async () => void (page.takesBack() || (await goBackOrHome()))
}
