using System.Collections.Generic;

namespace Lumora.Nimbra.StoryPlus {

partial class KvAutoSetMonoData {
  /// <summary>The values of a list, in a new one. Throws <c>InvalidCastException</c> when one is no <c>T</c>.</summary>
  public List<T> GetValueList<T>(string name) => GetListValue(name)?.ConvertAll(value => (T)value);
}

}
