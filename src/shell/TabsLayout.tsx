import { Tabs } from 'expo-router/js-tabs'
import { useTranslation } from '../i18n/i18n'

export function TabsLayout() {
  const { t } = useTranslation()
  return (
    <Tabs>
      <Tabs.Screen name="index" options={{ title: t('tabs.nearby') }} />
      <Tabs.Screen name="create" options={{ title: t('tabs.create') }} />
      <Tabs.Screen name="activities" options={{ title: t('tabs.activities') }} />
      <Tabs.Screen name="friends" options={{ title: t('tabs.friends') }} />
      <Tabs.Screen name="buddies" options={{ title: t('tabs.buddies') }} />
    </Tabs>
  )
}
