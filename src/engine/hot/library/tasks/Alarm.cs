using System.Collections.Generic;

namespace System.Threading {
  /// A call at a point of real time. One thread at a time makes those that are due, in the order of their times.
  sealed class Alarm {
    static readonly List<Alarm> _heap = new List<Alarm>();  // the next is the first
    static long _started;
    static Thread _ringer;

    readonly long _due, _number = _started++;
    readonly Action _action;
    int _place = -1;

    Alarm(long due, Action action) {
      _due = due;
      _action = action;
    }

    /// Tasks that `action` completes go on elsewhere, so as not to hold up the next alarm.
    public static bool IsRungBy(Thread thread) => _ringer == thread;

    public static Alarm Start(int milliseconds, Action action) =>
        StartAt(Kernel.Now() + milliseconds * TimeSpan.TicksPerMillisecond, action);

    public static Alarm StartAt(long due, Action action) {
      var alarm = new Alarm(due, action);
      using (Exclusive.Begin()) {
        _heap.Add(alarm);
        alarm.Settle(_heap.Count - 1);
        if (alarm._place == 0 && _ringer == null) SetNext();
      }
      return alarm;
    }

    /// Harmless for one that has rung.
    public void Stop() {
      using (Exclusive.Begin()) {
        if (_place < 0) return;
        Alarm last = _heap[_heap.Count - 1];
        _heap.RemoveAt(_heap.Count - 1);
        if (last != this) last.Settle(_place);
        _place = -1;
      }
    }

    /// In the background, a game's alarms wait for the next frame, as all of it does.
    public static void RingDue() {
      if (Kernel.IsInBackground() && !Kernel.IsMainThread) {
        MainQueue.Post(RingDue);
        return;
      }
      Thread self = Thread.CurrentThread;
      if (Interlocked.CompareExchange(ref _ringer, self, null) != null) return;
      for (Action action; (action = TakeDue(self)) != null;) Kernel.Guarded(action);
    }

    /// Before a thread blocks: another has to ring the rest.
    public static void Resign(Thread thread) {
      using (Exclusive.Begin()) {
        if (_ringer != thread) return;
        _ringer = null;
        SetNext();
      }
    }

    static Action TakeDue(Thread self) {
      using (Exclusive.Begin()) {
        if (_heap.Count == 0 || _heap[0]._due > Kernel.Now()) Resign(self);
        if (_ringer != self) return null;
        Alarm next = _heap[0];
        next.Stop();
        return next._action;
      }
    }

    static void SetNext() {
      if (_heap.Count > 0) Kernel.SetAlarm(_heap[0]._due - Kernel.Now());
    }

    bool IsBefore(Alarm other) => _due != other._due ? _due < other._due : _number < other._number;

    /// Takes the free `place`, or moves it up or down the heap to where this alarm belongs.
    void Settle(int place) {
      for (int parent; place > 0 && IsBefore(_heap[parent = (place - 1) / 2]); place = parent) _heap[parent].Put(place);
      for (int child; (child = 2 * place + 1) < _heap.Count; place = child) {
        if (child + 1 < _heap.Count && _heap[child + 1].IsBefore(_heap[child])) child++;
        if (!_heap[child].IsBefore(this)) break;
        _heap[child].Put(place);
      }
      Put(place);
    }

    void Put(int place) => _heap[_place = place] = this;
  }
}
