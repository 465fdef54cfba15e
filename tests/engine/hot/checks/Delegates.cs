using System;
using System.Reflection;

static class Delegates {
  class Bell {
    public string Rung = "";
    public int Size { get; set; }
    public void A() => Rung += "a";
    public void B() => Rung += "b";
    public virtual string Echo(string text) => text;
    public static string Twice(string text) => text + text;
  }

  class Gong : Bell { public override string Echo(string text) => text + "!"; }

  public static void RemovingTakesTheLastRun() {
    var bell = new Bell();
    Action a = bell.A, b = bell.B, all = a + b + a + b + a;
    Func<Action, string> ring = action => {
      bell.Rung = "";
      action?.Invoke();
      return bell.Rung;
    };
    Check.Equal("ababa", ring(all));
    Check.Equal("abaa", ring(all - bell.B));
    Check.Equal("aba", ring(all - (b + a)));
    Check.Equal("ababa", ring(all - (b + b)));
    Check.Equal("bb", ring((Action)Delegate.RemoveAll(all, a)));
    Check.True(a - bell.A == null && all.GetInvocationList().Length == 5);
    Check.Throws<ArgumentException>(() => Delegate.Combine(a, new Func<int>(() => 1)));
  }

  /// Both take over what `begin` calls, and go on by themselves.
  public static void LongerOnesKnowNothingOfEachOther() {
    string rung = "";
    Func<string, Action> ring = sound => () => rung += sound;
    Action begin = ring("a") + ring("b"), first = begin + ring("c"), second = begin + (ring("d") + ring("e"));
    Action third = first + ring("f") - first;
    foreach (Action each in new[] { begin, first, second, third }) {
      each();
      rung += each.GetInvocationList().Length;
    }
    Check.Equal("ab2abc3abde4f1", rung);
  }

  public static void TheSameMethodOnTheSameObjectIsEqual() {
    Bell bell = new Gong();
    Action a = bell.A;
    Check.True(a == bell.A && a != bell.B && a != new Bell().A && a + bell.B == a + bell.B && a + a != a);
    Check.Equal(a.GetHashCode(), new Action(bell.A).GetHashCode());
    Check.True(a.Target == bell && new Func<string, string>(Bell.Twice).Target == null);
    Check.Equal(typeof(Gong).GetMethod("Echo"), new Func<string, string>(bell.Echo).Method);
  }

  delegate bool Halver(int whole, out int half);

  public static void DynamicCalls() {
    object[] arguments = { 9, null };
    Halver halver = (int whole, out int half) => (half = whole / 2) * 2 == whole;
    Check.Equal(false, halver.DynamicInvoke(arguments));
    Check.Equal(4, arguments[1]);
    Check.Throws<TargetParameterCountException>(() => halver.DynamicInvoke(1));
  }

  struct Counter {
    public int Count;
    public void Reset(ref Counter other) => other.Count = Count + 5;
    public int Add(int x) => Count += x;
  }
  delegate void Resets(ref Counter counter);
  delegate int Adds(ref Counter counter, int x);

  public static void MadeFromMethodsOfStructs() {
    var counter = new Counter {Count = 8};
    ((Adds)Delegate.CreateDelegate(typeof(Adds), typeof(Counter).GetMethod("Add")))(ref counter, 1);
    Check.Equal(9, counter.Count);
    // The null is the target.
    ((Resets)Delegate.CreateDelegate(typeof(Resets), null, typeof(Counter).GetMethod("Reset")))(ref counter);
    Check.Equal(5, counter.Count);
  }

  static T Make<T>(object target, string name) =>
      (T)(object)Delegate.CreateDelegate(typeof(T), target, typeof(Bell).GetMethod(name));

  public static void MadeFromMethods() {
    var gong = new Gong();
    Check.Equal("a!", Make<Func<string, object>>(gong, "Echo")("a"));
    var echo = Make<Func<Bell, string, string>>(null, "Echo");
    Check.Equal("b!b", echo(gong, "b") + echo(new Bell(), "b"));
    Check.Throws<NullReferenceException>(() => echo(null, "b"));
    Check.Equal("cc", Make<Func<string, string>>(null, "Twice")("c"));
    Check.Equal("dd", Make<Func<string>>("d", "Twice")());
    Make<Action<Bell, int>>(null, "set_Size")(gong, 3);
    Check.Equal(3, gong.Size);
    Check.Throws<ArgumentException>(() => Make<Func<object, string>>(gong, "Echo"));
    Check.Throws<ArgumentException>(() => Make<Func<string, long>>(gong, "Echo"));
    Check.Throws<ArgumentException>(() => Make<Func<string, string>>("no bell", "Echo"));
    Check.Throws<ArgumentException>(() => Make<Func<string>>(gong, "Twice"));
  }
}
