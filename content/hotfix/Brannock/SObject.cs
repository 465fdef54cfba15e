using System;
using Pivra;

namespace Brannock {
  /// <summary>Something with an end. Clocks, routines and callbacks that are bound to it stop there.</summary>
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
