using System;
using System.Linq;

namespace Lumora.GamePlay {

// How an editor shows fields to designers. A running game doesn't read them:
//
//     [PRange(4, 64, 4, true, "笔刷大小")] public float size = 16;

public abstract class InspectorAttribute : Attribute {}

/// <summary>The text beside a value in an editor.</summary>
public class InspectorLabel {
  public readonly string text;
  public InspectorLabel(string text) => this.text = text;
}

/// <summary>A slider from <c>min</c> to <c>max</c>. With <c>align</c>, a power of two, only its multiples can be
/// chosen.</summary>
public class PRangeAttribute : InspectorAttribute {
  public string PropertyName { get; set; }
  public float Min { get; set; }
  public float Max { get; set; }
  public uint Align { get; set; }
  public bool ToUp { get; set; }

  public PRangeAttribute(float min, float max, string name) {
    PropertyName = name;
    Min = min;
    Max = max;
    ToUp = true;
  }
  public PRangeAttribute(float min, float max, uint align, bool toUp, string name) {
    PropertyName = name;
    Align = align == 0 ? 1 : align;
    ToUp = toUp;
    unchecked {
      uint rest = Align - 1;
      Min = ((uint)(long)min + rest) & ~rest;
      Max = (uint)(long)max & ~rest;
    }
    if (Min > Max) Min = Max;
  }
}

/// <summary>Only multiples of <c>align</c> can be chosen.</summary>
public class AlignAttribute : InspectorAttribute {
  public string Name { get; set; }
  public uint Align { get; set; }
  public bool ToUp { get; set; }

  public AlignAttribute(uint align, bool toUp, string name) {
    Name = name;
    Align = (uint)Math.Max(1f, align);
    ToUp = toUp;
  }
}

/// <summary>No value below <c>minF</c> can be chosen.</summary>
public class PMinAttribute : InspectorAttribute {
  public string PropertyName;
  public float MinF;

  public PMinAttribute(float minF, string name) {
    PropertyName = name;
    MinF = minF;
  }
}

/// <summary>A slider with two handles, for a lower and an upper value.</summary>
public class FloatRangeSliderAttribute : InspectorAttribute {
  public float Min { get; set; }
  public float Max { get; set; }
  public string Name { get; set; }

  public FloatRangeSliderAttribute(float min, float max, string name) {
    Min = min;
    Max = max < min ? min : max;
    Name = name;
  }
}

/// <summary>What designers read in place of an enumeration's names.</summary>
public class EnumNameAttribute : InspectorAttribute {
  readonly string[] _names;
  readonly string _label;

  public string Label => _label;
  public EnumNameAttribute() : this("") {}
  public EnumNameAttribute(string label, params string[] names) {
    _label = label;
    _names = names;
  }

  public InspectorLabel[] GetNames() => GetNamesWithString().Select(name => new InspectorLabel(name)).ToArray();
  public string[] GetNamesWithString() => _names ?? new string[0];
}

/// <summary>The names of simple types, as an editor gets them.</summary>
public static class DefaultPropertyName {
  public const string Enum = "Enum", Int = "int", UInt = "uint", Short = "short", UShort = "ushort", Float = "float",
                      Bool = "bool", Byte = "byte", SByte = "sbyte", Char = "char", Double = "double", Long = "long",
                      ULong = "ulong";
  static readonly string[] _intLike = {UShort, Byte, Int, ULong, Short, Long, Bool, UInt, SByte};
  static readonly string[] _others = {Enum, Float, Bool, Char, Double};

  public static bool IsIntLike(string type) => _intLike.Contains(type);
  public static bool IsDefaultProperty(string type) => IsIntLike(type) || _others.Contains(type);
  public static bool IsCommonNumberProperty(string type) => IsIntLike(type) || type == Float || type == Double;
}

}
