import { Pressable, Text, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated'

export default function Home() {
  const place = useSharedValue(0)
  const moved = useAnimatedStyle(() => ({ transform: [{ translateX: place.value }] }))
  return (
    <View style={{ flex: 1, gap: 10, padding: 20 }}>
      <Text>An empty app</Text>
      <Pressable
        role="button"
        onPress={() => {
          place.value = withSpring(place.value + 50)
        }}
      >
        <Text>Move</Text>
      </Pressable>
      <Animated.View style={[{ backgroundColor: 'tomato', height: 40, width: 40 }, moved]} />
    </View>
  )
}
