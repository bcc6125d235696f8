import { HeaderBackButton } from 'expo-router/react-navigation'
import type { ComponentProps } from 'react'
import { useTranslation } from '../i18n/i18n'
import { HEADERS_GO_BACK } from '../platform/page'

type Given = ComponentProps<typeof HeaderBackButton> & { canGoBack?: boolean }

/** The navigators' way back. `toStart` is for a screen that was opened by its address, and has nothing below it. */
export function useHeaderBack(toStart?: () => void) {
  const { t } = useTranslation()
  return ({ canGoBack, ...button }: Given) => {
    if (canGoBack ? HEADERS_GO_BACK : !toStart) return undefined
    return (
      <HeaderBackButton
        key={String(button.tintColor)} // Safari draws an arrow once, and not again in another colour
        {...button}
        accessibilityLabel={t('common.back')}
        onPress={canGoBack ? button.onPress : toStart}
      />
    )
  }
}
