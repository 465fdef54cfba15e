using System;
using Engine;

namespace App.Main {

public static class BehaviourExtension {
  public static T Enable<T>(this T selfBehaviour) where T : Component {
    selfBehaviour.Enabled = true;
    return selfBehaviour;
  }
  public static T Disable<T>(this T selfBehaviour) where T : Component {
    selfBehaviour.Enabled = false;
    return selfBehaviour;
  }
}

public static class SelectableExtension {
  public static T EnableInteract<T>(this T selfSelectable) where T : Selectable {
    selfSelectable.Interactable = true;
    return selfSelectable;
  }
  public static T DisableInteract<T>(this T selfSelectable) where T : Selectable {
    selfSelectable.Interactable = false;
    return selfSelectable;
  }
  /// <summary>The widget doesn't show any more that it is pressed or disabled.</summary>
  public static T CancalAllTransitions<T>(this T selfSelectable) where T : Selectable {
    selfSelectable.transition = SelectableTransition.None;
    return selfSelectable;
  }
}

public static class ToggleExtension {
  /// <summary>Calls back with the new value whenever that changes.</summary>
  public static void RegOnValueChangedEvent(this Toggle selfToggle, Action<bool> onValueChangedEvent) =>
      selfToggle.onValueChanged.AddListener((object isOn) => onValueChangedEvent((bool)isOn));
}

public static class ImageExtension {
  public static Image FillAmount(this Image selfImage, float fillamount) {
    selfImage.FillAmount = fillamount;
    return selfImage;
  }
}

}
