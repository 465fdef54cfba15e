namespace System {
  public class WeakReference {
    readonly bool _tracksResurrection;
    object _cell;

    public WeakReference(object target) : this(target, false) {}

    public WeakReference(object target, bool trackResurrection) {
      _cell = NewCell(target);
      _tracksResurrection = trackResurrection;
    }

    public virtual object Target {
      get => TargetOf(_cell);
      set => _cell = NewCell(value);
    }
    public virtual bool IsAlive => TargetOf(_cell) != null;
    public virtual bool TrackResurrection => _tracksResurrection;

    // Each gives null for null. The target lives at least as long as that of an owner, which is a cell, too.
    internal static extern object NewCell(object target, object owner = null);
    internal static extern object TargetOf(object cell);
  }

  public sealed class WeakReference<T> where T : class {
    object _cell;

    public WeakReference(T target) => SetTarget(target);
    public WeakReference(T target, bool trackResurrection) => SetTarget(target);

    public void SetTarget(T target) => _cell = WeakReference.NewCell(target);

    public bool TryGetTarget(out T target) {
      target = (T)WeakReference.TargetOf(_cell);
      return target != null;
    }
  }
}
