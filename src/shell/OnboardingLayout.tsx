import { Stack } from 'expo-router'
import { useTranslation } from '../i18n/i18n'
import { useReducedMotion } from '../ui/accessibility'
import { useHeaderBack } from '../ui/headerBack'
import { belowHeader, headerTitle } from '../ui/headerTitle'
import { usePalette } from '../ui/theme'

export function OnboardingLayout() {
  const { t } = useTranslation()
  const headerBack = useHeaderBack()
  const palette = usePalette()
  const still = useReducedMotion()
  return (
    <Stack
      screenLayout={belowHeader}
      screenOptions={{
        title: '',
        animation: still ? 'none' : 'default',
        headerShadowVisible: false,
        headerLeft: headerBack,
        headerTitle,
        headerBackTitle: t('common.back'),
        headerTransparent: false,
        headerStyle: { backgroundColor: palette.background },
      }}
    >
      <Stack.Screen name="index" />
      <Stack.Screen name="sign-in" />
      <Stack.Screen name="verify" />
      <Stack.Screen name="mfa" />
      <Stack.Screen name="profile-setup" />
      <Stack.Screen name="contacts-setup" />
      <Stack.Screen name="activities-setup" />
      <Stack.Screen name="topics-setup" />
    </Stack>
  )
}
