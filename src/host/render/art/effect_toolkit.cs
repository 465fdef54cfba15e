using System;

namespace LumoraEffectToolkit {

partial class SfxToolBase {
  // `OnComplete` was an event once, and games that were compiled then still add their listeners by these.
  internal void add_OnComplete(Action listener) => OnComplete.AddListener(listener);
  internal void remove_OnComplete(Action listener) => OnComplete.RemoveListener(listener);
}

}
