import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { smsVerificationOffered, useAppConfig } from '../../services/appConfig'
import type { Id } from '../../services/records/common'
import type { ContactMatch, FriendGroup } from '../../services/records/friends'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { BottomSheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useRowsMoved } from '../../ui/useRowsMoved'
import { BlockSuggestionConfirm } from './BlockSuggestionConfirm'
import { ContactSuggestions } from './ContactSuggestions'
import { PeopleYouMayKnow } from './PeopleYouMayKnow'
import { useSuggested } from './useSuggested'

export interface FindFriendsModalProps {
  friendIds: ReadonlySet<Id>
  groups: readonly FriendGroup[]
  onClose(): void
}

/** Friends among the contacts, and people whom friends know. */
export function FindFriendsModal({ friendIds, groups, onClose }: FindFriendsModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [needsPhone, setNeedsPhone] = useState(false)
  const [target, setTarget] = useState<ContactMatch | null>(null)
  const suggested = useSuggested(friendIds)
  const [height, setHeight] = useState(0)
  // a double tap on "Block" isn't meant for who lies below, nor a press for whoever a late list pushes under the finger
  const untouchable = useRowsMoved([target?.id ?? '', String(height)])
  return (
    <BottomSheet
      visible
      title={t('friendsList.findTitle')}
      closeLabel={t('friendsMenu.close')}
      onClose={onClose}
      footer={<Button variant="secondary" label={t('friendsMenu.close')} onPress={onClose} />}
    >
      <View
        onLayout={({ nativeEvent: { layout } }) => setHeight(layout.height)}
        style={[styles.lists, untouchable]}
      >
        {needsPhone ? <PhoneNotice onClose={onClose} /> : null}
        <ContactSuggestions
          suggested={suggested}
          groups={groups}
          onBlock={setTarget}
          onUnverified={() => setNeedsPhone(true)}
        />
        <PeopleYouMayKnow suggested={suggested} onBlock={setTarget} />
      </View>
      <BlockSuggestionConfirm target={target} onClose={() => setTarget(null)} takeOut={suggested.takeOut} />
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

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    lists: { gap: spacing.md },
    text: { color: palette.text, fontSize: 15 },
  })
