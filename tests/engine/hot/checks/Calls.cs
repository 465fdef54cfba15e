using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

static class CallsExtensions {
  public static string Twice(this string text, int number) => text + number + text;
}

public static class Calls {
  interface ICounter { string Add(int step); }

  struct Counter : ICounter {
    public int count;
    public string Add(int step) => "struct " + (count += step);
  }

  class Animal : ICounter {
    public virtual string Add(int step) => "animal " + step;
    public virtual string Name<T>() => "animal";
  }

  class Dog : Animal {
    public override string Add(int step) => "dog " + step;
    public override string Name<T>() => "dog " + typeof(T).Name;
  }

  static string Plain(int number) => "static " + number;

  public static void ADelegateCallsEverySortOfMethod() {
    Animal dog = new Dog();
    Func<int, string> plain = Plain;
    Func<int, string>[] all = {
      plain, dog.Add, ((ICounter)dog).Add, new Counter { count = 10 }.Add, "-".Twice, plain.Invoke, "native".Substring,
    };
    var results = new List<string>();
    for (int number = 1; number <= 2; number++) {
      foreach (var each in all) results.Add(each(number));
    }
    Check.Items("static 1, dog 1, dog 1, struct 11, -1-, static 1, ative, " +
                "static 2, dog 2, dog 2, struct 13, -2-, static 2, tive", results);
    Func<double, double> root = Math.Sqrt;
    Check.Equal(3.0, root(9));
  }

  struct Large {
    public long a, b, c, d, e;
    public string text;
  }

  delegate Large Step(Large value, ref string log);

  public static void AListGivesEachTheSameArgumentsAndReturnsTheLastResult() {
    Step step = (Large value, ref string log) => {
      log += value.text + value.e++;
      return value;
    };
    Step all = step + step + ((Large value, ref string log) => new Large { e = value.e * 2, text = log });
    string said = "";
    Large last = new Step(all.Invoke)(new Large { e = 4, text = "#" }, ref said);
    Check.Equal("#4#4 8", last.text + " " + last.e);
  }

  public static void OneCallSiteServesManyClasses() {
    var results = new List<string>();
    ICounter boxed = new Counter();
    foreach (ICounter each in new[] { boxed, new Dog(), new Animal(), boxed, new Dog() }) results.Add(each.Add(2));
    foreach (Animal each in new[] { new Animal(), new Dog() }) results.Add(each.Name<int>() + "/" + each.Name<string>());
    Check.Items("struct 2, dog 2, animal 2, struct 4, dog 2, animal/animal, dog Int32/dog String", results);
  }

  struct Odd { public byte a, b, c; }
  struct Mixed { public int a, b; public string c; }

  [MethodImpl(MethodImplOptions.NoInlining)]
  static string Many(sbyte a, long b, float c, Odd d, double e, int f, Mixed g, char h, string i, long j, int k) =>
      string.Join(" ", a, b, c, d.a, d.c, e, f, g.b, g.c, h, i, j, k);

  [MethodImpl(MethodImplOptions.NoInlining)]
  static T Same<T>(T value) => value;

  public static void ArgumentsOfAllSizesArrive() {
    Check.Equal("-1 8589934592 1.5 3 4 2.5 6 7 g h i 9 10",
                Many(Same<sbyte>(-1), Same(1L << 33), Same(1.5f), Same(new Odd { a = 3, c = 4 }), Same(2.5), Same(6),
                     Same(new Mixed { b = 7, c = "g" }), Same('h'), Same("i"), 9, 10));
  }
}
