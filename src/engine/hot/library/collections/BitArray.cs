namespace System.Collections {
  /// The bits of the last word beyond `Length` hold anything.
  public sealed class BitArray : ICollection, ICloneable {
    int[] _words;
    int _length;

    public BitArray(int length) {
      _words = new int[UnitsFor(Argument.NotNegative(length, "length"), 32)];
      _length = length;
    }

    public BitArray(int length, bool defaultValue) : this(length) { SetAll(defaultValue); }
    public BitArray(BitArray bits) : this(Argument.NotNull(bits, "bits").Length) { Or(bits); }
    public BitArray(int[] values) : this(checked(Argument.NotNull(values, "values").Length * 32)) {
      values.CopyTo(_words, 0);
    }

    public BitArray(byte[] bytes) : this(checked(Argument.NotNull(bytes, "bytes").Length * 8)) {
      Buffer.BlockCopy(bytes, 0, _words, 0, bytes.Length);
    }

    public BitArray(bool[] values) : this(Argument.NotNull(values, "values").Length) {
      for (int i = 0; i < values.Length; i++) Set(i, values[i]);
    }

    public int Length {
      get => _length;
      set {
        ClearSpareBits();
        Array.Resize(ref _words, UnitsFor(Argument.NotNegative(value, "value"), 32));
        _length = value;
      }
    }

    public int Count => _length;
    public bool IsReadOnly => false;
    public bool IsSynchronized => false;
    public object SyncRoot => this;
    public bool this[int index] { get => Get(index); set => Set(index, value); }

    public bool Get(int index) {
      Demand.Index(index, _length);
      return (_words[index >> 5] & (1 << index)) != 0;
    }

    public void Set(int index, bool value) {
      Demand.Index(index, _length);
      if (value) _words[index >> 5] |= 1 << index;
      else _words[index >> 5] &= ~(1 << index);
    }

    public void SetAll(bool value) => Array.Fill(_words, value ? -1 : 0);
    public BitArray And(BitArray value) => Combine(value, (x, y) => x & y);
    public BitArray Or(BitArray value) => Combine(value, (x, y) => x | y);
    public BitArray Xor(BitArray value) => Combine(value, (x, y) => x ^ y);
    public BitArray Not() => Combine(this, (x, y) => ~x);
    public object Clone() => new BitArray(this);

    public BitArray LeftShift(int count) {
      Argument.NotNegative(count, "count");
      for (int i = _length - 1; i >= 0; i--) Set(i, i >= count && Get(i - count));
      return this;
    }

    public BitArray RightShift(int count) {
      Argument.NotNegative(count, "count");
      for (int i = 0; i < _length; i++) Set(i, count < _length - i && Get(i + count));
      return this;
    }

    public void CopyTo(Array array, int index) {
      ClearSpareBits();
      if (array is byte[]) Buffer.BlockCopy(_words, 0, array, index, UnitsFor(_length, 8));
      else if (array is int[]) _words.CopyTo(array, index);
      else if (array is bool[] || array == null) Untyped.CopyTo(this, array, index);
      else throw new ArgumentException("Bits can be copied only to Boolean[], Int32[] and Byte[].", "array");
    }

    public IEnumerator GetEnumerator() {
      for (int i = 0; i < _length; i++) yield return Get(i);
    }

    static int UnitsFor(int bits, int unit) => (int)(((long)bits + unit - 1) / unit);

    void ClearSpareBits() {
      if (_length % 32 != 0) _words[_length / 32] &= (1 << _length) - 1;
    }

    BitArray Combine(BitArray value, Func<int, int, int> combine) {
      if (Argument.NotNull(value, "value")._length != _length) {
        throw new ArgumentException("Array lengths must be the same.");
      }
      for (int i = 0; i < _words.Length; i++) _words[i] = combine(_words[i], value._words[i]);
      return this;
    }
  }
}
