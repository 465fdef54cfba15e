using System.Collections.Generic;

namespace System.Threading {
  /// Objects carry nothing for this. While one is locked or waited for it has a gate, and few do at a time.
  public static class Monitor {
    sealed class Gate {
      public Gate Next;
      public object Target;  // null while the gate is free for another
      public int Owner, Depth;
      public int Waiting;  // to enter, or for a pulse
      public readonly Condition Exited = Condition.OfLock();
      public readonly List<Latch> Pulses = new List<Latch>();

      public bool TryTake(int thread) {
        if (Owner != 0 && Owner != thread) return false;
        Owner = thread;
        Depth++;
        return true;
      }

      public bool Await(int thread, int millisecondsTimeout) => Exited.Wait(() => TryTake(thread), millisecondsTimeout);

      /// Who leaves `Wait` has the lock, come what may. So an interruption is put off to the next wait.
      public void Regain(int thread) {
        try {
          Await(thread, Timeout.Infinite);
        } catch (ThreadInterruptedException) {
          Regain(thread);
          Thread.CurrentThread.Interrupt();
        }
      }
    }

    static Gate _first;
    static int _inUse;

    [Atomic]
    public static void Enter(object obj) {
      int thread = Kernel.ThreadId();
      Gate gate = _first;
      if (_inUse == 0 && gate != null && obj != null) {
        _inUse = 1;
        gate.Target = obj;
        gate.Owner = thread;
        gate.Depth = 1;
      } else {
        TryEnter(obj, Timeout.Infinite);
      }
    }

    public static void Enter(object obj, ref bool lockTaken) {
      if (lockTaken) throw TakenAlready();
      Enter(obj);
      lockTaken = true;
    }

    [Atomic]
    public static void Exit(object obj) {
      int thread = Kernel.ThreadId();
      Gate gate = _first;
      if (gate == null || gate.Target != obj || gate.Owner != thread) gate = Owned(obj);
      if (--gate.Depth > 0) return;
      gate.Owner = 0;
      if (gate.Waiting == 0) {
        gate.Target = null;
        _inUse--;
      } else {
        gate.Exited.Signal();
      }
    }

    public static bool TryEnter(object obj) => TryEnter(obj, 0);
    public static bool TryEnter(object obj, TimeSpan timeout) => TryEnter(obj, Deadline.Milliseconds(timeout));
    public static void TryEnter(object obj, ref bool lockTaken) => TryEnter(obj, 0, ref lockTaken);
    public static void TryEnter(object obj, TimeSpan timeout, ref bool lockTaken) =>
        TryEnter(obj, Deadline.Milliseconds(timeout), ref lockTaken);
    public static void TryEnter(object obj, int millisecondsTimeout, ref bool lockTaken) =>
        lockTaken = lockTaken ? throw TakenAlready() : TryEnter(obj, millisecondsTimeout);

    public static bool TryEnter(object obj, int millisecondsTimeout) {
      Deadline.Check(millisecondsTimeout, nameof(millisecondsTimeout));
      int thread = Kernel.ThreadId();
      Gate gate;
      using (Exclusive.Begin()) {
        gate = Find(obj) ?? Assign(obj);
        if (gate.TryTake(thread)) return true;
        gate.Waiting++;
      }
      try {
        return gate.Await(thread, millisecondsTimeout);
      } finally {
        gate.Waiting--;
        Vacate(gate, obj);
      }
    }

    [Atomic]
    static void Vacate(Gate gate, object obj) {
      if (gate.Target != obj || gate.Waiting > 0 || gate.Owner != 0) return;
      gate.Target = null;
      _inUse--;
    }

    public static bool IsEntered(object obj) {
      using (Exclusive.Begin()) return Find(obj)?.Owner == Kernel.ThreadId();
    }

    public static bool Wait(object obj) => Wait(obj, Timeout.Infinite);
    public static bool Wait(object obj, TimeSpan timeout) => Wait(obj, Deadline.Milliseconds(timeout));

    public static bool Wait(object obj, int millisecondsTimeout) {
      Gate gate = Owned(obj);
      int thread = gate.Owner, depth = gate.Depth;
      var pulse = new Latch();
      gate.Pulses.Add(pulse);
      gate.Waiting++;
      gate.Depth = 1;
      Exit(obj);
      try {
        pulse.Wait(millisecondsTimeout);
      } finally {
        gate.Regain(thread);
        gate.Depth = depth;
        gate.Waiting--;
        if (!pulse.IsOpen) gate.Pulses.Remove(pulse);
      }
      return pulse.IsOpen;
    }

    public static void Pulse(object obj) => Pulse(Owned(obj).Pulses, 1);
    public static void PulseAll(object obj) => Pulse(Owned(obj).Pulses, int.MaxValue);

    static void Pulse(List<Latch> pulses, int count) {
      for (; count > 0 && pulses.Count > 0; count--) {
        pulses[0].Open();
        pulses.RemoveAt(0);
      }
    }

    static Gate Find(object obj) {
      if (obj == null) throw new ArgumentNullException(nameof(obj));
      Gate gate = _first;
      while (gate != null && gate.Target != obj) gate = gate.Next;
      return gate;
    }

    static Gate Assign(object obj) {
      Gate gate = _first ?? (_first = new Gate());
      while (gate.Target != null) gate = gate.Next ?? (gate.Next = new Gate());
      gate.Target = obj;
      _inUse++;
      return gate;
    }

    static Gate Owned(object obj) {
      Gate gate = Find(obj);
      return gate != null && gate.Owner == Kernel.ThreadId() ? gate : throw new SynchronizationLockException();
    }

    static Exception TakenAlready() => new ArgumentException("The argument must be initialized to false.", "lockTaken");
  }

  public struct SpinLock {
    bool _isHeld;

    public SpinLock(bool enableThreadOwnerTracking) { _isHeld = false; }

    public bool IsHeld => _isHeld;

    public void Enter(ref bool lockTaken) {
      var spinner = new SpinWait();
      for (TryEnter(ref lockTaken); !lockTaken; TryEnter(ref lockTaken)) spinner.SpinOnce();
    }

    [Atomic]
    public void TryEnter(ref bool lockTaken) {
      lockTaken = !_isHeld;
      _isHeld = true;
    }

    public void Exit(bool useMemoryBarrier) => Exit();
    public void Exit() => _isHeld = _isHeld ? false : throw new SynchronizationLockException();
  }
}
