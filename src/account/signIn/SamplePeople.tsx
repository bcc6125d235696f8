import { Pressable, StyleSheet, View } from 'react-native'
import { apiBaseUrl } from '../../services/baseUrl'
import type { SignInReply } from '../../services/records/account'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useSession } from '../session'

const SAMPLE_PEOPLE = ['host', 'guest', 'stranger', 'newcomer']

/** For developers: signs in as one of the local server's people, without a code. */
export function SamplePeople() {
  const styles = useThemedStyles(makeStyles)
  const { completeSignIn } = useSession()
  const signInAs = async (user: string) => {
    const reply = await fetch(`${apiBaseUrl()}/__dev/sign-in`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ user }),
    })
    const signedIn: SignInReply = await reply.json()
    await completeSignIn(signedIn)
  }
  return (
    <View style={styles.row}>
      {SAMPLE_PEOPLE.map(user => (
        <Pressable key={user} role="button" aria-label={user} hitSlop={8} onPress={() => signInAs(user)}>
          <Text style={styles.name}>{user}</Text>
        </Pressable>
      ))}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    name: { color: palette.muted, fontSize: 12, textDecorationLine: 'underline' },
    row: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.md, justifyContent: 'center' },
  })
