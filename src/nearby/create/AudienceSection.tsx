import { router } from 'expo-router'
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { TargetGender } from '../../services/records/common'
import { ArrowSelector } from '../../ui/ArrowSelector'
import { CheckRow } from '../../ui/CheckRow'
import { Chip } from '../../ui/Chip'
import { Glyph, type MciName } from '../../ui/Glyph'
import { TextButton } from '../../ui/TextButton'
import { spacing } from '../../ui/theme'
import { stepOption } from '../kinds/groupSize'
import { ChipRow } from './ChipRow'
import type { FormStore } from './createForm'
import { audienceOf, canChooseAudience, groupsInUse, type Surroundings, TARGET_GENDERS } from './formRules'
import { FormLabel, FormPart, Hint, Problem } from './formTexts'

const GENDER_ICONS: Record<TargetGender, MciName> = {
  all: 'account-group',
  female_only: 'face-woman',
  male_only: 'face-man',
}

export const AudienceSection = memo(function AudienceSection({
  form,
  around,
}: {
  form: FormStore
  around: Surroundings
}) {
  const { t } = useTranslation()
  const { gender, groups } = around
  const audience = form.use(all => audienceOf(all, around))
  const visibility = form.use(({ visibility }) => visibility)
  const allowNominations = form.use(({ allowNominations }) => allowNominations)
  const groupIds = form.use(({ groupIds }) => groupIds)
  const inUse = groupsInUse({ groupIds }, around)

  const choices = TARGET_GENDERS.filter(value => value === audience || canChooseAudience(value, gender))
  const step = (delta: number, label: string) => {
    const next = stepOption(choices, audience, delta)
    return next ? { label, onPress: () => form.change({ targetGender: next }) } : undefined
  }
  return (
    <>
      <FormPart>
        <FormLabel>{t('audience.title')}</FormLabel>
        <ArrowSelector
          accessibilityLabel={t('audience.title')}
          label={t(`audience.${audience}`)}
          icon={GENDER_ICONS[audience]}
          back={step(-1, t('create.prevOption'))}
          forward={step(1, t('create.nextOption'))}
        />
        {audience === 'all' ? null : <Hint>{t('audience.declaredHint')}</Hint>}
        {gender === null ? <Hint>{t('audience.needsGender')}</Hint> : null}
      </FormPart>
      <FormPart>
        <FormLabel>{t('visibility.title')}</FormLabel>
        <ChipRow label={t('visibility.title')}>
          <Chip
            icon="earth"
            label={t('visibility.public')}
            selected={visibility === 'public'}
            onPress={() => form.change({ visibility: 'public', allowNominations: false })}
          />
          <Chip
            icon="lock"
            label={t('visibility.private')}
            selected={visibility === 'friends'}
            onPress={() => form.change({ visibility: 'friends' })}
          />
        </ChipRow>
        {visibility === 'friends' ? (
          <>
            <ChipRow label={t('visibility.friends')}>
              <Chip
                size="sm"
                label={t('visibility.allMyFriends')}
                selected={inUse?.length === 0}
                onPress={() => form.change({ groupIds: [] })}
              />
              {groups?.map(({ id, name }) => (
                <Chip
                  key={id}
                  size="sm"
                  label={name}
                  selected={inUse?.length === 1 && inUse[0] === id}
                  onPress={() => form.change({ groupIds: [id] })}
                />
              ))}
            </ChipRow>
            {inUse ? (
              <Hint>{t(inUse.length > 0 ? 'visibility.groupsHint' : 'visibility.allFriendsHint')}</Hint>
            ) : (
              <Problem>{t('errors.friend_group_not_found')}</Problem>
            )}
            <TextButton
              label={t('visibility.manageGroups')}
              onPress={() => router.push('/settings/friend-groups')}
            />
            <View style={styles.nominations}>
              <Glyph mci="handshake-outline" size={24} style={styles.icon} />
              <View style={styles.check}>
                <CheckRow
                  label={t('visibility.friendBringsFriend')}
                  hint={t('visibility.friendBringsFriendHint')}
                  checked={allowNominations}
                  onToggle={() => form.change({ allowNominations: !allowNominations })}
                />
              </View>
            </View>
          </>
        ) : null}
      </FormPart>
    </>
  )
})

const styles = StyleSheet.create({
  check: { flex: 1 },
  icon: { paddingTop: spacing.xs }, // beside the box
  nominations: { flexDirection: 'row', gap: spacing.sm },
})
