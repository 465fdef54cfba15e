namespace System.Reflection {
  /// A definition as the interpreter has it. Each `long` is a pointer of the interpreter's, or 0.
  struct Declaration {
    public enum Table { Self, Fields, Methods, Properties, Events }
    public enum Reach { Private, ProtectedAndInternal, Internal, Protected, ProtectedOrInternal, Public }

    public enum Trait {
      Static = 1, ReadOnly = 2, Virtual = 4, Abstract = 8, Sealed = 16, NewSlot = 32, SpecialName = 64, Out = 128,
      Optional = 256, Interface = 512, Serializable = 1024, NotSerialized = 2048,
      In = 4096,
    }

    public string Name;
    public long Member, Type, Constant, Attributes, First, Second;
    public Reach Access;
    public Trait Traits;
    public int Parameters, TypeParameters;

    public bool Is(Trait trait) => (Traits & trait) != 0;

    /// Past the end it has no name.
    public static extern Declaration MemberAt(Type owner, Table table, int index);
    /// That of the result at -1.
    public static extern Declaration ParameterAt(long method, int index);
    public static extern Type TypeParameterAt(Type owner, long method, int index, out int traits);
    public static extern Type Resolve(long type, Type owner, Type[] typeArguments, Type[] methodArguments);
    public static extern object ValueOf(long constant);
    public static extern bool AttributeAt(Type owner, long attributes, int index, out Type type);
    public static extern long ReadAttribute(Type owner, long attributes, int index, out byte[] arguments);
  }
}
