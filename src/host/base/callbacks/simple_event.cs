using System;
using System.Collections.Generic;

namespace Lumora.Corla {

/// <summary>What the events with typed data have in common. The host's event calls the listeners, so they follow its
/// rules.</summary>
public abstract class TypedEvent<TListener> where TListener : class {
  readonly SimpleEvent1 _event = new SimpleEvent1();
  readonly List<KeyValuePair<TListener, Action<object>>> _listeners = new List<KeyValuePair<TListener, Action<object>>>();

  internal abstract void Call(TListener listener, object data);
  internal void Raise(object data) => _event.Trigger(data);

  /// <summary>Adds a listener, also when it is there already. During a dispatch this counts from the next one on.</summary>
  public virtual void AddListener(TListener listener) {
    Action<object> call = data => { if (listener != null) Call(listener, data); };
    _listeners.Add(new KeyValuePair<TListener, Action<object>>(listener, call));
    _event.AddListener(call);
  }
  public virtual void RemoveListener(TListener listener) {
    int index = _listeners.FindIndex(pair => Equals(pair.Key, listener));
    if (index < 0) return;
    _event.RemoveListener(_listeners[index].Value);
    _listeners.RemoveAt(index);
  }
  public virtual void RemoveAllListeners() {
    _listeners.Clear();
    _event.RemoveAllListeners();
  }
}

public class SimpleEvent<T> : TypedEvent<Action<T>> {
  public virtual void Trigger(T data) => Raise(data);
  internal override void Call(Action<T> listener, object data) => listener((T)data);

  /// <summary>The host's events have classes of their own. Each can also be used as the event of its data.</summary>
  public static implicit operator SimpleEvent<T>(SimpleEventBase host) => host == null ? null : new HostEvent<T>(host);
}

sealed class HostEvent<T> : SimpleEvent<T> {
  readonly SimpleEventBase _host;
  public HostEvent(SimpleEventBase host) { _host = host; }

  public override void AddListener(Action<T> listener) => On(nameof(AddListener), listener);
  public override void RemoveListener(Action<T> listener) => On(nameof(RemoveListener), listener);
  public override void RemoveAllListeners() => On(nameof(RemoveAllListeners));
  public override void Trigger(T data) => On(nameof(Trigger), data);
  void On(string method, params object[] arguments) => _host.GetType().GetMethod(method).Invoke(_host, arguments);
}

public class SimpleEvent<T0, T1> : TypedEvent<Action<T0, T1>> {
  public void Trigger(T0 data1, T1 data2) => Raise(Tuple.Create(data1, data2));
  internal override void Call(Action<T0, T1> listener, object data) {
    var all = (Tuple<T0, T1>)data;
    listener(all.Item1, all.Item2);
  }
}

public class SimpleEvent<T0, T1, T2> : TypedEvent<Action<T0, T1, T2>> {
  public void Trigger(T0 data1, T1 data2, T2 data3) => Raise(Tuple.Create(data1, data2, data3));
  internal override void Call(Action<T0, T1, T2> listener, object data) {
    var all = (Tuple<T0, T1, T2>)data;
    listener(all.Item1, all.Item2, all.Item3);
  }
}

public class SimpleEvent<T0, T1, T2, T3> : TypedEvent<Action<T0, T1, T2, T3>> {
  public void Trigger(T0 data1, T1 data2, T2 data3, T3 data4) => Raise(Tuple.Create(data1, data2, data3, data4));
  internal override void Call(Action<T0, T1, T2, T3> listener, object data) {
    var all = (Tuple<T0, T1, T2, T3>)data;
    listener(all.Item1, all.Item2, all.Item3, all.Item4);
  }
}

}
