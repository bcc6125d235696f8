import AsyncStorage from '@react-native-async-storage/async-storage'

/**
 * 6 MB in all, in the clear: settings and lists, no files and no secrets. A key begins with `mevra.`, and goes with the
 * account when the user signs out, unless `account/accountWipe.ts` keeps it for the phone.
 */
export interface KeyValueStore {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
  setMany(pairs: [key: string, value: string][]): Promise<void>
  removeMany(keys: string[]): Promise<void>
  keys(): Promise<string[]>
}

export const storage: KeyValueStore = {
  get: key => AsyncStorage.getItem(key),
  set: (key, value) => AsyncStorage.setItem(key, value),
  remove: key => AsyncStorage.removeItem(key),
  setMany: pairs => AsyncStorage.multiSet(pairs),
  removeMany: keys => AsyncStorage.multiRemove(keys),
  keys: async () => [...(await AsyncStorage.getAllKeys())],
}
