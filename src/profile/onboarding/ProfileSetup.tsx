import { Redirect, router, useNavigation } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useSession } from '../../account/session'
import { isStepUpCancelled } from '../../account/stepUp'
import { currentLanguage, useTranslation } from '../../i18n/i18n'
import { api, profileApi, track } from '../../services/api'
import { codeOf } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import type { Day } from '../../services/records/common'
import type { Gender, MaritalStatus } from '../../services/records/profile'
import { sessionGuard } from '../../services/sessionGuard'
import { peekPendingInvite } from '../../shell/invites/pendingInvite'
import { Button } from '../../ui/Button'
import { showError } from '../../ui/popups'
import { Screen } from '../../ui/Screen'
import { SentForm } from '../../ui/sentForm'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { AvatarPicker } from '../AvatarPicker'
import { deletePreparedAvatar, type PreparedAvatar } from '../avatarImage'
import { BirthDateSection } from '../BirthDateSection'
import { ChildrenField } from '../ChildrenField'
import { FamilyStatusField } from '../FamilyStatusField'
import { type ChildDraft, childInputs, childrenAllowed } from '../family'
import { GenderField } from '../GenderField'
import { saveInterests } from '../interests/interestLists'
import { fitName, TEXT_LIMITS } from '../interests/tags'
import { NameField } from '../NameField'
import { PhoneField } from '../PhoneField'
import { deviceDialCode } from '../phoneNumbers'
import { checkProfilePhone } from '../profilePhone'
import { ThemePickerSection } from '../ThemeSelector'
import { ONBOARDING_TAG_STEPS } from './onboardingSteps'
import { missingProfileFields } from './requiredFields'

const PHOTO_ERROR_DELAY_MS = 1000

/** The first step of a new account, which has no profile yet. */
export function ProfileSetup() {
  const { pending } = useSession()
  const [underage, setUnderage] = useState(false)
  if (!pending) return <Redirect href="/sign-in" />
  return underage ? <Underage /> : <ProfileForm onUnderage={() => setUnderage(true)} />
}

/** A photo that was picked but not uploaded for good; its file goes with the screen. */
function usePickedPhoto() {
  const [photo, setPhoto] = useState<PreparedAvatar | null>(null)
  const latest = useRef(photo)
  const change = (next: PreparedAvatar | null) => {
    if (latest.current) deletePreparedAvatar(latest.current)
    latest.current = next
    setPhoto(next)
  }
  useEffect(
    () => () => {
      if (latest.current) deletePreparedAvatar(latest.current)
    },
    [],
  )
  return [photo, change] as const
}

function ProfileForm({ onUnderage }: { onUnderage(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { suggestedName, suggestedLastName, suggestedPicture, activatePending, signOut } = useSession()
  const navigation = useNavigation()
  const [now] = useState(() => new Date())
  const [photo, setPhoto] = usePickedPhoto()
  const [keepsGooglePicture, setKeepsGooglePicture] = useState(suggestedPicture !== null)
  const [name, setName] = useState(() => fitName(suggestedName, TEXT_LIMITS.first_name))
  const [lastName, setLastName] = useState(() => fitName(suggestedLastName, TEXT_LIMITS.last_name))
  const [phone, setPhone] = useState('')
  const [isPhoneRefused, setIsPhoneRefused] = useState(false)
  const [birthDate, setBirthDate] = useState<Day | null>(null)
  const [gender, setGender] = useState<Gender | null>(null)
  const [familyStatus, setFamilyStatus] = useState<MaritalStatus | null>(null)
  const [children, setChildren] = useState<ChildDraft[]>([])
  /** What an earlier Finish has left on the server: Back leads here again. */
  const saved = useRef({ children: false, photo: false })

  const savePhoto = async () => {
    if (photo || keepsGooglePicture) saved.current.photo = true
    if (photo) await profileApi.uploadAvatar(photo)
    // biome-ignore lint/correctness/useHookAtTopLevel: a call of the server, in spite of its name
    else if (keepsGooglePicture) await profileApi.useGoogleAvatar()
    else if (saved.current.photo) await profileApi.deleteAvatar()
  }

  const finish = useGuarded(async () => {
    if (!birthDate || !gender) return
    const withChildren = childrenAllowed(familyStatus)
    const ages = withChildren ? childInputs(children) : []
    if (!ages) {
      showError(t('children.missingAge'))
      return
    }
    const number = phone.trim() ? checkProfilePhone(phone, deviceDialCode()) : null
    if (number?.ok === false) {
      setIsPhoneRefused(true)
      showError(t('profilePhone.invalid'))
      return
    }
    const isMine = sessionGuard()
    try {
      await api.upsertProfile({
        display_name: name.trim(),
        ...(lastName.trim() && { last_name: lastName.trim() }),
        ...(number && { phone: number.value }),
        birth_date: birthDate,
        gender,
        ...(familyStatus && { marital_status: familyStatus }),
        languages: [currentLanguage()],
      })
      if (!isMine()) return
      if (ages.length > 0 || (withChildren && saved.current.children)) {
        await profileApi.saveChildren(ages)
        saved.current.children = true
      }
      if (!isMine()) return
      track('onboarding.profile_done')
      const photoError = await savePhoto().then(
        () => null,
        (error: unknown) => error,
      )
      const hasInvite = await peekPendingInvite()
      if (!isMine() || !navigation.isFocused()) return // the user went back meanwhile
      if (hasInvite) {
        await saveInterests([], 'activity').catch(() => undefined)
        if (!isMine()) return
        await activatePending() // which opens the app in place of these screens
      } else {
        router.navigate(ONBOARDING_TAG_STEPS[0].path)
      }
      if (photoError) {
        // no reason to stay, but the user must know; the app's own popups need a moment to get there
        const message = `${t('avatar.choose')}: ${errorMessage(t, photoError)}`
        setTimeout(() => showError(message), PHOTO_ERROR_DELAY_MS)
      }
    } catch (error) {
      if (!isMine()) return
      if (codeOf(error) === 'age_not_eligible') onUnderage()
      else showError(errorMessage(t, error))
    }
  })
  const leave = useGuarded(() => signOut().catch(() => undefined)) // signed out all the same

  const busy = finish.busy || leave.busy
  const missing = missingProfileFields({ name, birthDate, gender })
  return (
    <Screen scroll title={t('onboarding.profile.title')}>
      <SentForm value={busy}>
        <AvatarPicker
          uri={photo?.uri ?? (keepsGooglePicture ? suggestedPicture : null)}
          name={name}
          busy={busy}
          onPick={setPhoto}
          onRemove={() => {
            setPhoto(null)
            setKeepsGooglePicture(false)
          }}
        />
        <NameField name="first_name" value={name} onChange={setName} />
        <NameField name="last_name" value={lastName} onChange={setLastName} />
        <PhoneField
          value={phone}
          onChange={text => {
            setPhone(text)
            setIsPhoneRefused(false)
          }}
          showInvalid={isPhoneRefused}
        />
        <BirthDateSection value={birthDate} onChange={setBirthDate} now={now} />
        <GenderField value={gender} onChange={setGender} />
        <FamilyStatusField value={familyStatus} onChange={setFamilyStatus} />
        {childrenAllowed(familyStatus) ? <ChildrenField value={children} onChange={setChildren} /> : null}
        <ThemePickerSection />
        <Button
          label={t(finish.busy ? 'common.loading' : 'onboarding.profile.finish')}
          disabled={missing.length > 0}
          onPress={finish.run}
        />
        {missing.length > 0 ? (
          <Text aria-live="polite" style={styles.missing}>
            {t('onboarding.profile.missing', {
              fields: missing.map(field => t(`onboarding.profile.missingFields.${field}`)).join(', '),
            })}
          </Text>
        ) : null}
        <Button variant="secondary" label={t('onboarding.signOutOther')} onPress={leave.run} />
      </SentForm>
    </Screen>
  )
}

/** Without a way back to the form: another birth date would not be the true one. */
function Underage() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { deleteAccount, signOut } = useSession()
  const erase = useGuarded(async () => {
    try {
      await deleteAccount()
    } catch (error) {
      if (!isStepUpCancelled(error)) showError(errorMessage(t, error))
    }
  })
  const leave = useGuarded(() => signOut().catch(() => undefined)) // signed out all the same
  const busy = erase.busy || leave.busy
  return (
    <Screen scroll title={t('onboarding.underage.title')}>
      <Text style={styles.body}>{t('onboarding.underage.body')}</Text>
      <Button
        label={t(erase.busy ? 'common.loading' : 'onboarding.underage.deleteAndLeave')}
        disabled={busy}
        onPress={erase.run}
      />
      <Button variant="secondary" label={t('onboarding.signOutOther')} disabled={busy} onPress={leave.run} />
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 16 },
    missing: { color: palette.muted, fontSize: 13, textAlign: 'center' },
  })
