import { useState } from 'react'
import { ActivityIndicator, StyleSheet } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { profileApi } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import { sessionGuard } from '../services/sessionGuard'
import { Button } from '../ui/Button'
import { ErrorBanner } from '../ui/ErrorBanner'
import { LoadErrorState } from '../ui/LoadErrorState'
import { showError } from '../ui/popups'
import { Screen } from '../ui/Screen'
import { SentForm } from '../ui/sentForm'
import { Text } from '../ui/Text'
import { type Palette, textStart, usePalette, useThemedStyles } from '../ui/theme'
import { useGoBack } from '../ui/useGoBack'
import { useGuarded } from '../ui/useGuarded'
import { AvatarPicker } from './AvatarPicker'
import { deletePreparedAvatar, type PreparedAvatar } from './avatarImage'
import { BirthDateSection } from './BirthDateSection'
import { ChildrenField } from './ChildrenField'
import { FamilyStatusField } from './FamilyStatusField'
import { childInputs, childrenAllowed, sameChildren } from './family'
import { GenderField } from './GenderField'
import { NameField } from './NameField'
import { updateProfile } from './ownGender'
import { PhoneField } from './PhoneField'
import { deviceDialCode } from './phoneNumbers'
import { type ProfileForm, profileEditChanged, profilePatch } from './profileChanges'
import { type EditedProfile, editedChildren, editedProfile, useEditedProfile } from './useEditedProfile'

export function ProfileEdit() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { edited, loadError, load, ...state } = useEditedProfile()
  if (edited) return <EditForm {...edited} {...state} />
  return (
    <Screen>
      {loadError ? (
        <LoadErrorState message={loadError} onRetry={load} />
      ) : (
        <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} style={styles.loading} />
      )}
    </Screen>
  )
}

type State = EditedProfile &
  Pick<ReturnType<typeof useEditedProfile>, 'change' | 'children' | 'changeChildren'>

function EditForm({ profile, form, change, children, changeChildren }: State) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const goBack = useGoBack()
  const [now] = useState(() => new Date())
  const [isPhoneRefused, setIsPhoneRefused] = useState(false)
  const [notice, setNotice] = useState<string | null>(null)
  const withChildren = childrenAllowed(form.familyStatus)

  const setField = <Field extends keyof ProfileForm>(field: Field, value: ProfileForm[Field]) => {
    change(latest => ({ ...latest, form: { ...latest.form, [field]: value } }))
  }

  const savePhoto = useGuarded(async (image: PreparedAvatar | null) => {
    try {
      const saved = image
        ? await profileApi.uploadAvatar(image)
        : await profileApi.deleteAvatar().then(() => ({ avatar_url: null, avatar_pending: false }))
      const { avatar_url, avatar_pending } = saved
      change(latest => ({ ...latest, profile: { ...latest.profile, avatar_url, avatar_pending } }))
    } catch (error) {
      showError(errorMessage(t, error))
    } finally {
      if (image) deletePreparedAvatar(image)
    }
  })

  const save = useGuarded(async () => {
    const patch = profilePatch(form, profile, deviceDialCode())
    if (!patch) {
      setIsPhoneRefused(true)
      return
    }
    const ages = withChildren ? childInputs(children.rows) : []
    if (!ages) {
      showError(t('children.missingAge'))
      return
    }
    const isPatched = Object.keys(patch).length > 0
    const hasNewChildren = withChildren && children.stored !== null && !sameChildren(ages, children.stored)
    setNotice(isPatched || hasNewChildren ? null : t('profileEdit.noChanges'))
    if (!isPatched && !hasNewChildren) return

    const isMine = sessionGuard()
    try {
      const reply = isPatched ? await updateProfile(patch) : null
      if (!isMine()) return
      if (reply) change(() => editedProfile(reply))
      if (hasNewChildren) {
        const saved = await profileApi.saveChildren(ages)
        changeChildren(() => editedChildren(saved.children))
      } else if (!withChildren) {
        changeChildren(({ stored }) => ({ rows: [], stored: stored && [] })) // the server drops them by itself
      }
      if (reply?.moderation?.status === 'pending_review') setNotice(t('profileEdit.pendingReview'))
      else goBack()
    } catch (error) {
      if (isMine()) showError(errorMessage(t, error))
    }
  })

  const isChanged = profileEditChanged(
    { ...form, children: children.rows },
    { ...profile, children: children.stored ?? [] },
    deviceDialCode(),
  )
  const isComplete = form.displayName.trim() !== '' && form.gender !== null
  return (
    <Screen scroll>
      <SentForm value={save.busy}>
        <AvatarPicker
          uri={profile.avatar_url}
          name={form.displayName || profile.display_name}
          busy={savePhoto.busy}
          onPick={savePhoto.run}
          onRemove={() => void savePhoto.run(null)}
        />
        {profile.avatar_pending ? <Text style={styles.hint}>{t('avatar.pendingReview')}</Text> : null}
        <NameField
          name="first_name"
          value={form.displayName}
          onChange={value => setField('displayName', value)}
        />
        {profile.name_pending_review ? (
          <Text style={styles.hint}>{t('profile.namePendingReview')}</Text>
        ) : null}
        <NameField name="last_name" value={form.lastName} onChange={value => setField('lastName', value)} />
        <PhoneField
          value={form.phone}
          onChange={value => {
            setField('phone', value)
            setIsPhoneRefused(false)
          }}
          showInvalid={isPhoneRefused}
        />
        {profile.birth_date ? null : <ErrorBanner tone="info" message={t('birthDate.requiredForMeetups')} />}
        <BirthDateSection
          key={profile.birth_date}
          value={form.birthDate}
          onChange={value => setField('birthDate', value)}
          now={now}
          locked={Boolean(profile.birth_date)}
        />
        <GenderField
          value={form.gender}
          onChange={value => setField('gender', value)}
          locked={Boolean(profile.gender)}
        />
        {profile.birth_date || profile.gender ? (
          <Text style={styles.hint}>{t('profileEdit.identityLocked')}</Text>
        ) : null}
        <FamilyStatusField value={form.familyStatus} onChange={value => setField('familyStatus', value)} />
        {withChildren ? (
          <ChildrenField
            value={children.rows}
            onChange={next => changeChildren(latest => ({ ...latest, rows: next(latest.rows) }))}
            disabled={children.stored === null}
          />
        ) : null}
        {notice ? <ErrorBanner tone="info" message={notice} /> : null}
        <Button
          label={t(save.busy ? 'profileEdit.saving' : 'profileEdit.save')}
          disabled={!isChanged || !isComplete || savePhoto.busy}
          onPress={save.run}
        />
      </SentForm>
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 13, textAlign: textStart },
    loading: { flex: 1 },
  })
