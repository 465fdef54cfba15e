namespace System {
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
  public sealed class STAThreadAttribute : Attribute {}

  [AttributeUsage(AttributeTargets.All, Inherited = false)]
  public sealed class SerializableAttribute : Attribute {}
  public sealed class NonSerializedAttribute : Attribute {}

  public sealed class ObsoleteAttribute : Attribute {
    public ObsoleteAttribute() {}
    public ObsoleteAttribute(string message) { Message = message; }
    public ObsoleteAttribute(string message, bool error) : this(message) { IsError = error; }

    public string Message { get; }
    public bool IsError { get; }
  }
}

namespace System.Diagnostics {
  public sealed class ConditionalAttribute : Attribute {
    public ConditionalAttribute(string conditionString) { ConditionString = conditionString; }

    public string ConditionString { get; }
  }
}

namespace System.ComponentModel {
  public class DescriptionAttribute : Attribute {
    public DescriptionAttribute() : this("") {}
    public DescriptionAttribute(string description) { Description = description; }

    public virtual string Description { get; }
  }

  public class DisplayNameAttribute : Attribute {
    public DisplayNameAttribute(string displayName) { DisplayName = displayName; }

    public virtual string DisplayName { get; }
  }

  public class CategoryAttribute : Attribute {
    public CategoryAttribute(string category) { Category = category; }

    public string Category { get; }
  }

  public class DefaultValueAttribute : Attribute {
    public DefaultValueAttribute(object value) { Value = value; }
    public DefaultValueAttribute(string value) { Value = value; }
    public DefaultValueAttribute(bool value) { Value = value; }
    public DefaultValueAttribute(char value) { Value = value; }
    public DefaultValueAttribute(int value) { Value = value; }
    public DefaultValueAttribute(long value) { Value = value; }
    public DefaultValueAttribute(float value) { Value = value; }
    public DefaultValueAttribute(double value) { Value = value; }

    public virtual object Value { get; }
  }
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

  public class StateMachineAttribute : Attribute {
    public StateMachineAttribute(Type stateMachineType) { StateMachineType = stateMachineType; }

    public Type StateMachineType { get; }
  }

  public sealed class AsyncStateMachineAttribute : StateMachineAttribute {
    public AsyncStateMachineAttribute(Type stateMachineType) : base(stateMachineType) {}
  }

  public sealed class IteratorStateMachineAttribute : StateMachineAttribute {
    public IteratorStateMachineAttribute(Type stateMachineType) : base(stateMachineType) {}
  }

  public sealed class ExtensionAttribute : Attribute {}
  public sealed class CompilerGeneratedAttribute : Attribute {}
  public static class IsVolatile {}
}
