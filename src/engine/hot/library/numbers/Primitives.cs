namespace System {
  public partial struct Boolean {}
  public partial struct Char {}
  public partial struct SByte {}
  public partial struct Byte {}
  public partial struct Int16 {}
  public partial struct UInt16 {}
  public partial struct Int32 {}
  public partial struct UInt32 {}
  public partial struct Int64 {}
  public partial struct UInt64 {}
  public partial struct Single {}
  public partial struct Double {}
  public partial struct IntPtr {}
  public partial struct UIntPtr {}
  public partial struct Decimal {}
}
