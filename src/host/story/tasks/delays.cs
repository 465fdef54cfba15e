using System;
using System.Collections;
using Engine;

namespace Lumora.Nimbra.StoryPlus {

partial class StoryBehaviourExtension {
  /// <summary>The action gets what was waited for, or the default where that is no <c>T</c>.</summary>
  public static IEnumerator InvokeWaitForYieldInstruction<T>(this Component component, Action<T> action,
      object waitInstruction) =>
      InvokeWaitForYieldInstruction(component, () => action?.Invoke(waitInstruction is T wait ? wait : default(T)),
          waitInstruction);
}

}
