namespace System {
  [AttributeUsage(AttributeTargets.All)]
  public abstract class Attribute {}

  [Flags]
  public enum AttributeTargets {
    Assembly = 1, Module = 2, Class = 4, Struct = 8, Enum = 16, Constructor = 32, Method = 64, Property = 128,
    Field = 256, Event = 512, Interface = 1024, Parameter = 2048, Delegate = 4096, ReturnValue = 8192,
    GenericParameter = 16384, All = 32767,
  }

  public sealed class AttributeUsageAttribute : Attribute {
    public AttributeUsageAttribute(AttributeTargets validOn) { ValidOn = validOn; }

    public AttributeTargets ValidOn { get; }
    public bool AllowMultiple { get; set; }
    public bool Inherited { get; set; } = true;
  }

  public class FlagsAttribute : Attribute {}
  public sealed class ParamArrayAttribute : Attribute {}
}

namespace System.Reflection {
  public sealed class DefaultMemberAttribute : Attribute {
    public DefaultMemberAttribute(string memberName) { MemberName = memberName; }

    public string MemberName { get; }
  }
}

namespace System.Runtime.InteropServices {
  public sealed class OutAttribute : Attribute {}
}

namespace System.Runtime.CompilerServices {
  [Flags]
  public enum MethodImplOptions { NoInlining = 8, AggressiveInlining = 256 }

  public sealed class MethodImplAttribute : Attribute {
    public MethodImplAttribute(MethodImplOptions methodImplOptions) { Value = methodImplOptions; }

    public MethodImplOptions Value { get; }
  }

  public sealed class IndexerNameAttribute : Attribute {
    public IndexerNameAttribute(string indexerName) {}
  }

  public sealed class ExtensionAttribute : Attribute {}
  public sealed class CompilerGeneratedAttribute : Attribute {}
  public static class IsVolatile {}
}
