using System.Collections.Generic;
using Pivra;

namespace Pivra {

partial class Save {
  /// <summary>The values of a region as a <c>T</c>. A missing one gives zero, false or null.</summary>
  public interface IRegionProperty<T> {
    T this[string key] { get; set; }
  }

  partial class StringProperty : IRegionProperty<string> {}
  partial class IntProperty : IRegionProperty<int> {}
  partial class FloatProperty : IRegionProperty<float> {}
  partial class BoolProperty : IRegionProperty<bool> {}
  partial class BytesProperty : IRegionProperty<byte[]> {}

  internal sealed class TypedProperty<T> : IRegionProperty<T> {
    readonly IRegionProperty _values;
    public TypedProperty(IRegionProperty values) { _values = values; }

    public T this[string key] {
      get {
        object value = _values[key];
        return value == null ? default(T) : (T)value;
      }
      set => _values[key] = value;
    }
  }
}

}

public static class RegionExtensions {
  public static Save.IRegionProperty<T> TValue<T>(this Save.IRegion region) =>
      new Save.TypedProperty<T>(region.TValue(typeof(T)));
  public static Save.IRegionProperty<IList<T>> TListValue<T>(this Save.IRegion region) =>
      new Save.TypedProperty<IList<T>>(region.TListValue(typeof(T)));
  public static Save.IRegionProperty<IDictionary<string, T>> TDictValue<T>(this Save.IRegion region) =>
      new Save.TypedProperty<IDictionary<string, T>>(region.TDictValue(typeof(T)));
}
