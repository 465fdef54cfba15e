using System;
using Pivra;

namespace Brannock {
  /// <summary>An object that can be disposed. Clocks, routines and callbacks that are bound to it stop then.</summary>
  public abstract class SObject : ISObject {
    public bool Destroyed { get; private set; }

    public void Dispose() {
      if (Destroyed) return;
      Destroyed = true;
      ExitBin.Add(this);
      try {
        OnDispose();
      } catch (Exception e) {
        Log.Exception(e);
      }
    }

    protected virtual void OnDispose() {}
  }
}
