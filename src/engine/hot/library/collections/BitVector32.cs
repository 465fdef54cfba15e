namespace System.Collections.Specialized {
  /// Thirty-two bits: each a flag by its mask, or some of them together a small number by their section.
  public struct BitVector32 {
    public BitVector32(int data) { Data = data; }
    public BitVector32(BitVector32 value) : this(value.Data) {}

    public int Data { get; private set; }

    public bool this[int bit] {
      get => (Data & bit) == bit;
      set => Data = value ? Data | bit : Data & ~bit;
    }

    public int this[Section section] {
      get => Data >> section.Offset & section.Mask;
      set => Data = (Data & ~(section.Mask << section.Offset)) | (value & section.Mask) << section.Offset;
    }

    public static int CreateMask() => 1;
    public static int CreateMask(int previous) => previous == 0 ? 1
        : previous != int.MinValue ? previous << 1 : throw new InvalidOperationException("Bit vector is full.");

    /// The lowest bits that are free behind `previous`, as many as `maxValue` needs.
    public static Section CreateSection(short maxValue) => CreateSection(maxValue, default(Section));
    public static Section CreateSection(short maxValue, Section previous) {
      if (maxValue < 1) throw new ArgumentException("The highest value has to be greater than 0.", nameof(maxValue));
      int mask = 1, offset = previous.Offset;
      while (mask < maxValue) mask = mask << 1 | 1;
      for (int rest = previous.Mask; rest > 0; rest >>= 1) offset++;
      if (offset >= 32) throw new InvalidOperationException("Bit vector is full.");
      return new Section((short)mask, (short)offset);
    }

    public override bool Equals(object o) => o is BitVector32 other && other.Data == Data;
    public override int GetHashCode() => Data;
    public override string ToString() => ToString(this);
    public static string ToString(BitVector32 value) =>
        "BitVector32{" + Convert.ToString(value.Data, 2).PadLeft(32, '0') + "}";

    public struct Section {
      internal Section(short mask, short offset) {
        Mask = mask;
        Offset = offset;
      }

      public short Mask { get; }
      public short Offset { get; }
      public bool Equals(Section obj) => this == obj;
      public override bool Equals(object o) => o is Section other && other == this;
      public override int GetHashCode() => Offset << 16 | Mask;
      public override string ToString() => "Section{0x" + Mask.ToString("x") + ", 0x" + Offset.ToString("x") + "}";
      public static bool operator ==(Section a, Section b) => a.Mask == b.Mask && a.Offset == b.Offset;
      public static bool operator !=(Section a, Section b) => !(a == b);
    }
  }
}
