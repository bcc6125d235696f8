import type { NotificationData } from '../../services/records/app'
import { sessionGuard } from '../../services/sessionGuard'
import { type AppBanner, bannerDedupe, presentAppBanner } from './banners'
import { noticeKey } from './notifications'
import { pushesArrive } from './pushToken'
import { routeForNotification } from './taps'

type News = Pick<AppBanner, 'title' | 'body' | 'toldOn'>

/**
 * A banner for what the server tells by push alone, where no push can come. It leads where the push would lead, and one
 * that comes all the same stays quiet. Without `news` there is nothing to tell.
 */
export async function presentUnpushed(
  push: NotificationData,
  news: () => News | undefined | Promise<News | undefined>,
): Promise<void> {
  const isMine = sessionGuard()
  if (await pushesArrive()) return
  const told = await Promise.resolve(news()).catch(() => undefined)
  const key = noticeKey(push)
  if (!told || !isMine() || !bannerDedupe.shouldShow(key)) return
  presentAppBanner({ id: `${key}-${Date.now()}`, ...told, href: routeForNotification(push) ?? '/' })
}
