using System.Collections.Generic;
using Engine;

namespace Lumora.Nimbra.Interaction {
  // Whole lists of drags, so that one can run while the others are closed. Objects without such a drag are passed over. A
  // closed drag gets no touches, and keeps all its settings.
  public static partial class GesturesExtension {
    /// <summary>Lets these objects be dragged again.</summary>
    public static void OpenAllDragEvent2D(IEnumerable<SceneObject> objects) => Switch(DragsOf<DragEvent2D>(objects), true);
    public static void OpenAllDragEvent2D(IEnumerable<DragEvent2D> drags) => Switch(drags, true);
    public static void OpenAllDragEvent3D(IEnumerable<SceneObject> objects) => Switch(DragsOf<DragEvent3D>(objects), true);
    public static void OpenAllDragEvent3D(IEnumerable<DragEvent3D> drags) => Switch(drags, true);

    /// <summary>Has these objects ignore fingers.</summary>
    public static void CloseAllDragEvent2D(IEnumerable<SceneObject> objects) =>
        Switch(DragsOf<DragEvent2D>(objects), false);
    public static void CloseAllDragEvent2D(IEnumerable<DragEvent2D> drags) => Switch(drags, false);
    public static void CloseAllDragEvent3D(IEnumerable<SceneObject> objects) =>
        Switch(DragsOf<DragEvent3D>(objects), false);
    public static void CloseAllDragEvent3D(IEnumerable<DragEvent3D> drags) => Switch(drags, false);

    /// <summary>Has these objects ignore fingers, all but the one with this drag.</summary>
    public static void CloseOtherDragEvent2D(IEnumerable<SceneObject> objects, DragEvent2D drag) =>
        Switch(DragsOf<DragEvent2D>(objects), false, drag);
    public static void CloseOtherDragEvent2D(IEnumerable<DragEvent2D> drags, DragEvent2D drag) =>
        Switch(drags, false, drag);
    public static void CloseOtherDragEvent3D(IEnumerable<SceneObject> objects, DragEvent3D drag) =>
        Switch(DragsOf<DragEvent3D>(objects), false, drag);
    public static void CloseOtherDragEvent3D(IEnumerable<DragEvent3D> drags, DragEvent3D drag) =>
        Switch(drags, false, drag);

    static IEnumerable<T> DragsOf<T>(IEnumerable<SceneObject> objects) where T : Component {
      foreach (SceneObject each in objects)
        if (each) yield return each.GetComponent<T>();
    }

    static void Switch<T>(IEnumerable<T> drags, bool enabled, T except = null) where T : Component {
      foreach (T drag in drags)
        if (drag && drag != except) drag.Enabled = enabled;
    }
  }
}
