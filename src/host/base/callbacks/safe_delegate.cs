using System;

namespace Lumora.Corla {

/// <summary>A callback that ends with its owner, which is held weakly: once that is gone or destroyed, the callback is
/// dropped for good.</summary>
public abstract class SafeDelegate<T> where T : class {
  // A weak reference to an object of the host would end with its proxy, so the host holds those.
  readonly SafeDelegateOwner _hostOwner;
  readonly WeakReference _hotOwner;
  protected T _del;

  protected SafeDelegate(IDestroyable thisObj, T del) {
    _del = del;
    try {
      _hostOwner = new SafeDelegateOwner(thisObj);
    } catch (NotSupportedException) {  // it is one of C#, which the host can't take
      _hotOwner = new WeakReference(thisObj);
    }
  }

  /// <summary>The owner while it exists.</summary>
  public IDestroyable RefObj => _hostOwner != null ? _hostOwner.RefObj : (IDestroyable)_hotOwner.Target;

  protected bool MayCall() {
    IDestroyable owner = RefObj;
    if (owner == null || owner.Destroyed) _del = null;
    return _del != null;
  }
}

public class SafeAction : SafeDelegate<Action> {
  public SafeAction(IDestroyable thisObj, Action del) : base(thisObj, del) {}
  public void Invoke() {
    if (MayCall()) _del();
  }
}
public class SafeAction<T> : SafeDelegate<Action<T>> {
  public SafeAction(IDestroyable thisObj, Action<T> del) : base(thisObj, del) {}
  public void Invoke(T obj) {
    if (MayCall()) _del(obj);
  }
}
public class SafeAction<T1, T2> : SafeDelegate<Action<T1, T2>> {
  public SafeAction(IDestroyable thisObj, Action<T1, T2> del) : base(thisObj, del) {}
  public void Invoke(T1 obj1, T2 obj2) {
    if (MayCall()) _del(obj1, obj2);
  }
}
public class SafeAction<T1, T2, T3> : SafeDelegate<Action<T1, T2, T3>> {
  public SafeAction(IDestroyable thisObj, Action<T1, T2, T3> del) : base(thisObj, del) {}
  public void Invoke(T1 obj1, T2 obj2, T3 obj3) {
    if (MayCall()) _del(obj1, obj2, obj3);
  }
}
public class SafeFunc<TReturn> : SafeDelegate<Func<TReturn>> {
  public SafeFunc(IDestroyable thisObj, Func<TReturn> del) : base(thisObj, del) {}
  public TReturn Invoke() => MayCall() ? _del() : default(TReturn);
}
public class SafeFunc<T1, TReturn> : SafeDelegate<Func<T1, TReturn>> {
  public SafeFunc(IDestroyable thisObj, Func<T1, TReturn> del) : base(thisObj, del) {}
  public TReturn Invoke(T1 obj1) => MayCall() ? _del(obj1) : default(TReturn);
}
public class SafeFunc<T1, T2, TReturn> : SafeDelegate<Func<T1, T2, TReturn>> {
  public SafeFunc(IDestroyable thisObj, Func<T1, T2, TReturn> del) : base(thisObj, del) {}
  public TReturn Invoke(T1 obj1, T2 obj2) => MayCall() ? _del(obj1, obj2) : default(TReturn);
}
public class SafeFunc<T1, T2, T3, TReturn> : SafeDelegate<Func<T1, T2, T3, TReturn>> {
  public SafeFunc(IDestroyable thisObj, Func<T1, T2, T3, TReturn> del) : base(thisObj, del) {}
  public TReturn Invoke(T1 obj1, T2 obj2, T3 obj3) => MayCall() ? _del(obj1, obj2, obj3) : default(TReturn);
}

}
