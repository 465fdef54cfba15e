using System.Runtime.CompilerServices;

namespace System.Collections.Generic {
  /// The hash table inside dictionaries and sets. Entries lie in the order of their insertion, and the slot that was
  /// freed last is filled first. Null is a key like any other.
  ///
  /// Only natives change its structure, each in one go. They also hash and compare the plain keys, whose equality
  /// needs no hot code: integers, enumerations, small structs of those, strings, and objects that equal only themselves.
  struct Table<K, V> {
    // The natives know the fields of both structs by their places.
    public struct Entry {
      public int Hash;  // negative in a free slot
      public int Next;  // in its bucket or among the free slots: an index plus one, 0 at the end
      public KeyValuePair<K, V> Pair;
    }

    int[] _buckets;
    public Entry[] Entries;
    public IEqualityComparer<K> Comparer;
    public int Count;
    public int Used;  // slots, free ones included
    public int Version;
    int _free;
    int _entrySize;
    bool _isPlain;

    public void Initialize(int capacity, IEqualityComparer<K> comparer) {
      if (comparer != null) Comparer = Natural.OrNull(comparer);
      bool isNatural = Comparer == null || (typeof(K) == typeof(string) && Comparer == StringComparer.Ordinal);
      _isPlain = isNatural && HasPlainKeys();
      if (capacity != 0) Reserve(capacity);
    }

    /// The slot of a key, or -1.
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public int Find(K key) => !_isPlain ? Find(key, HashOf(key)) : FindPlain(key);

    /// The slot of a key, which is added with the default value where it is new.
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public int Place(K key) {
      if (_isPlain) {
        int slot = PlacePlain(key);
        if (default(K) != null || slot >= 0) return slot;
      }
      return PlaceSlowly(key);
    }

    /// The slot of a key that is new, else -1.
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public int Add(K key) {
      int count = Count;
      int slot = Place(key);
      return Count == count ? -1 : slot;
    }

    public bool Remove(K key) {
      int slot = Find(key);
      if (slot < 0) return false;
      RemoveAt(slot);
      return true;
    }

    /// Reads the first entry from `slot` on, and leaves `slot` behind it.
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Next(ref int slot, ref KeyValuePair<K, V> pair) {
      while (slot < Used) {
        ref Entry entry = ref Entries[slot++];
        if (entry.Hash < 0) continue;
        pair = entry.Pair;
        return true;
      }
      return false;
    }

    public int Reserve(int capacity) {
      Grow(Argument.NotNegative(capacity, "capacity"));
      return Entries == null ? 0 : Entries.Length;
    }

    public extern void RemoveAt(int slot);
    public extern void Clear();

    [MethodImpl(MethodImplOptions.NoInlining)]
    int HashOf(K key) {
      if (key == null) return 0;
      int hash = Comparer == null ? key.GetHashCode() : Comparer.GetHashCode(key);
      return (int)((uint)hash * 0x9E3779B97F4A7C15 >> 33);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    int Find(K key, int hash) {
      if (Count == 0) return -1;
      Entry[] entries = Entries;
      for (int slot = _buckets[hash & (_buckets.Length - 1)] - 1; slot >= 0; slot = entries[slot].Next - 1) {
        if (entries[slot].Hash == hash && Natural.Equal(entries[slot].Pair._key, key, Comparer)) return slot;
      }
      return -1;
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    int PlaceSlowly(K key) {
      if (_isPlain) GiveUpPlainKeys();
      int hash = HashOf(key);
      int slot = Find(key, hash);
      return slot >= 0 ? slot : Append(ref key, hash);
    }

    /// The first key has come whose class, unlike `K`, has an equality of its own.
    void GiveUpPlainKeys() {
      var hashes = new int[Used];
      for (int slot = 0; slot < hashes.Length; slot++) hashes[slot] = HashOf(Entries[slot].Pair._key);
      Rehash(hashes);
      _isPlain = false;
    }

    static extern bool HasPlainKeys();
    extern int FindPlain(K key);
    extern int PlacePlain(K key);  // -1 for an object that isn't plain
    extern int Append(ref K key, int hash);
    extern void Grow(int capacity);
    extern void Rehash(int[] hashes);
  }
}
