import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { smsVerificationOffered, useAppConfig } from '../../services/appConfig'
import type { Id } from '../../services/records/common'
import type { FriendGroup } from '../../services/records/friends'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { BottomSheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { ContactSuggestions } from './ContactSuggestions'
import { PeopleYouMayKnow } from './PeopleYouMayKnow'

export interface FindFriendsModalProps {
  friendIds: ReadonlySet<Id>
  groups: readonly FriendGroup[]
  onClose(): void
}

/** Friends among the contacts, and people whom friends know. */
export function FindFriendsModal({ friendIds, groups, onClose }: FindFriendsModalProps) {
  const { t } = useTranslation()
  const [needsPhone, setNeedsPhone] = useState(false)
  return (
    <BottomSheet
      visible
      title={t('friendsList.findTitle')}
      closeLabel={t('friendsMenu.close')}
      onClose={onClose}
      footer={<Button variant="secondary" label={t('friendsMenu.close')} onPress={onClose} />}
    >
      {needsPhone ? <PhoneNotice onClose={onClose} /> : null}
      <ContactSuggestions friendIds={friendIds} groups={groups} onUnverified={() => setNeedsPhone(true)} />
      <PeopleYouMayKnow friendIds={friendIds} />
    </BottomSheet>
  )
}

function PhoneNotice({ onClose }: { onClose(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const offered = smsVerificationOffered(useAppConfig())
  return (
    <Card>
      <Text style={styles.text}>
        {t(offered ? 'friendsList.verifyFirst' : 'friendsList.verifyUnavailable')}
      </Text>
      {offered ? (
        <Button
          variant="secondary"
          label={t('friendsList.openProfile')}
          onPress={() => {
            onClose()
            setTimeout(() => router.navigate('/profile'), 0) // once the window has gone
          }}
        />
      ) : null}
    </Card>
  )
}

const makeStyles = (palette: Palette) => StyleSheet.create({ text: { color: palette.text, fontSize: 15 } })
