using System.Collections.Generic;
using System.Runtime.ExceptionServices;
using System.Text;

namespace System.Reflection {
  /// Makes attributes from the bytes in which an assembly keeps their arguments (ECMA-335, II.23.3).
  sealed class AttributeReader {
    const int FieldTag = 0x53, TextTag = 0x0E, ArrayTag = 0x1D, TypeTag = 0x50, ObjectTag = 0x51, EnumTag = 0x55;

    /// The numbers by their tags, from 2 on.
    static readonly Type[] Numbers = {
      typeof(bool), typeof(char), typeof(sbyte), typeof(byte), typeof(short), typeof(ushort), typeof(int), typeof(uint),
      typeof(long), typeof(ulong), typeof(float), typeof(double),
    };
    const string Sizes = "121122448848";

    readonly byte[] _bytes;
    int _at;

    AttributeReader(byte[] bytes) { _bytes = bytes; }

    public static bool Has(MemberInfo member, Type wanted, bool inherit) => Find(member, wanted, inherit).Count != 0;
    public static object[] Read(MemberInfo member, Type wanted, bool inherit) =>
        Make(Find(member, wanted, inherit), wanted);
    public static object[] Read(Type owner, Declaration declared, Type wanted) =>
        Make(Find(owner, declared, wanted), wanted);

    sealed class Found {
      public Type Type, Owner;
      public long List;
      public int Index;
    }

    static List<Found> Find(Type owner, Declaration declared, Type wanted) {
      Argument.NotNull(wanted, "attributeType");
      var all = new List<Found>();
      for (int i = 0; Declaration.AttributeAt(owner, declared.Attributes, i, out Type type); i++) {
        if (wanted.IsAssignableFrom(type))
          all.Add(new Found { Type = type, Owner = owner, List = declared.Attributes, Index = i });
      }
      // These two are kept as flags.
      Type flag = declared.Is(Declaration.Trait.Serializable) ? typeof(SerializableAttribute)
                : declared.Is(Declaration.Trait.NotSerialized) ? typeof(NonSerializedAttribute) : null;
      if (wanted.IsAssignableFrom(flag)) all.Add(new Found { Type = flag });
      return all;
    }

    static List<Found> Find(MemberInfo member, Type wanted, bool inherit) {
      List<Found> all = Find(member as Type ?? member.DeclaringType, member.Declared, wanted);
      for (member = inherit ? member.Predecessor : null; member != null; member = member.Predecessor) {
        foreach (Found found in Find(member, wanted, false)) {
          AttributeUsageAttribute usage = UsageOf(found.Type);
          if (usage.Inherited && (usage.AllowMultiple || !all.Exists(other => other.Type == found.Type)))
            all.Add(found);
        }
      }
      return all;
    }

    static AttributeUsageAttribute UsageOf(Type type) {
      for (; type != null; type = type.BaseType) {
        object[] usages = Read(type, typeof(AttributeUsageAttribute), false);
        if (usages.Length != 0) return (AttributeUsageAttribute)usages[0];
      }
      return new AttributeUsageAttribute(AttributeTargets.All);
    }

    /// Callers cast the array to one of what they asked for.
    static object[] Make(List<Found> all, Type wanted) {
      var made = (object[])Array.CreateInstance(wanted.IsValueType ? typeof(object) : wanted, all.Count);
      for (int i = 0; i < made.Length; i++) made[i] = Make(all[i]);
      return made;
    }

    static object Make(Found found) {
      if (found.List == 0) return Activator.CreateInstance(found.Type);
      long handle = Declaration.ReadAttribute(found.Owner, found.List, found.Index, out byte[] bytes);
      var constructor = MethodBase.FromHandle(handle) as ConstructorInfo ?? throw Malformed();
      try {
        return new AttributeReader(bytes).Make(constructor);
      } catch (TargetInvocationException error) {
        ExceptionDispatchInfo.Capture(error.InnerException).Throw();
        throw;
      }
    }

    object Make(ConstructorInfo constructor) {
      if (_bytes.Length == 0) return constructor.Invoke(null);
      if (Number(2) != 1) throw Malformed();
      object made = constructor.Invoke(Array.ConvertAll(constructor.ParameterTypes, Value));
      for (long named = Number(2); named > 0; named--) {
        bool isField = Number(1) == FieldTag;
        Type type = TaggedType();
        string name = Text() ?? throw Malformed();
        if (isField) (made.GetType().GetField(name) ?? throw Malformed()).SetValue(made, Value(type));
        else (made.GetType().GetProperty(name) ?? throw Malformed()).SetValue(made, Value(type));
      }
      return made;
    }

    object Value(Type type) {
      if (type == typeof(object)) return Value(TaggedType());
      if (type == typeof(string)) return Text();
      if (type == typeof(Type)) return Text() is string name ? Type.GetType(name, true) : null;
      if (type.IsArray) return Items(type.Element);
      int index = Array.IndexOf(Numbers, type.IsEnum ? type.Element : type);
      return index >= 0 ? Enum.BoxOf(type, Number(Sizes[index] - '0')) : throw Malformed();
    }

    Array Items(Type element) {
      long count = Number(4);
      if (count == uint.MaxValue) return null;
      if (count > _bytes.Length - _at) throw Malformed();
      Array items = Array.CreateInstance(element, (int)count);
      for (int i = 0; i < count; i++) items.SetValue(Value(element), i);
      return items;
    }

    Type TaggedType() {
      int tag = (int)Number(1);
      switch (tag) {
        case TextTag: return typeof(string);
        case TypeTag: return typeof(Type);
        case ObjectTag: return typeof(object);
        case ArrayTag: return TaggedType().MakeArrayType();
        case EnumTag: return Type.GetType(Text() ?? throw Malformed(), true);
        default: return tag >= 2 && tag < 2 + Numbers.Length ? Numbers[tag - 2] : throw Malformed();
      }
    }

    string Text() {
      long length = Number(1);
      if (length == 0xFF) return null;
      int more = length < 0x80 ? 0 : length < 0xC0 ? 1 : 3;
      if (more != 0) length &= 0x3F;
      for (; more > 0; more--) length = length << 8 | Number(1);
      return Encoding.UTF8.GetString(_bytes, Skip(length), (int)length);
    }

    long Number(int size) {
      int start = Skip(size);
      long bits = 0;
      for (int i = 0; i < size; i++) bits |= (long)_bytes[start + i] << 8 * i;
      return bits;
    }

    /// Gives where they begin.
    int Skip(long count) {
      if (count > _bytes.Length - _at) throw Malformed();
      _at += (int)count;
      return _at - (int)count;
    }

    static Exception Malformed() => new CustomAttributeFormatException();
  }
}
