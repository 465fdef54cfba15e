using System.Collections.Generic;
using System.Linq;

namespace Lumora.Corla {

partial class LMJsonOptions {
  /// <summary>Members that are neither written nor read.</summary>
  public IEnumerable<string> ignoredNames {
    get => ignoredNameArray;
    set => ignoredNameArray = value?.ToArray();
  }
}

}
