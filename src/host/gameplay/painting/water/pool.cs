using System.Collections.Generic;
using Engine;

namespace Lumora.Nimbra.Water2D {

/// <summary>Keeps objects that aren't needed at the moment, so that fewer new ones are made. Derive a class that says how
/// they are made, destroyed and put away.</summary>
public abstract class Pool<K> where K : class {
  protected List<K> _pool = new List<K>();
  protected int _maxCount = 10;
  protected string _tempParentName = "tempPool";
  protected SceneObject _tempParent;

  /// <summary>An inactive object, below which pooled ones can be put.</summary>
  public SceneObject TempParent {
    get {
      if (!_tempParent) {
        _tempParent = SceneObject.Create(_tempParentName);
        _tempParent.Name = string.Format("{0}_{1}", _tempParentName, _tempParent.InstanceId);
        _tempParent.SetActive(false);
      }
      return _tempParent;
    }
  }

  /// <summary>Takes the last one out; null when there is none.</summary>
  public K GetK() {
    if (_pool.Count == 0) return null;
    K last = _pool[_pool.Count - 1];
    _pool.RemoveAt(_pool.Count - 1);
    return last;
  }
  public void Add(K obj) => _pool.Add(obj);

  /// <summary>A pooled object, or else a new one.</summary>
  public virtual K Pop() => GetK() ?? CreatorFun();
  /// <summary>Puts an object away, or destroys it when there are enough.</summary>
  public virtual void Push(K obj) {
    if (_pool.Count >= _maxCount) {
      DestroyFun(obj);
      return;
    }
    PushFun(obj);
    Add(obj);
  }
  /// <summary>Forgets all objects, but destroys none.</summary>
  public virtual void Clear() => _pool.Clear();

  protected abstract K CreatorFun();
  protected abstract void DestroyFun(K obj);
  protected abstract void PushFun(K obj);
}

}
