using System;
using System.Collections;

namespace Lumora.Nimbra.StoryPlus {

public delegate IEnumerator ResetFunOne<T>(T value);
public delegate IEnumerator ResetFunTwo<T, K>(T value, K valuetwo);
public delegate IEnumerator ResetFunThree<T, K, L>(T value, K valuetwo, L valuethree);
public delegate IEnumerator ResetFunFour<T, K, L, H>(T value, K valuetwo, L valuethree, H valuefour);

/// <summary>A routine of a function with arguments, which it gets again whenever the routine begins again.</summary>
public abstract class ResetableEnumeratorWithArguments : IEnumerator {
  public IEnumerator Enumerator;
  internal abstract IEnumerator Make();

  public bool MoveNext() => Enumerator.MoveNext();
  public object Current => Enumerator.Current;
  public void Reset() => Enumerator = Make();
}

public class ResetableEnumeratorOne<T> : ResetableEnumeratorWithArguments {
  public ResetFunOne<T> ResetFunc;
  public T value;
  internal override IEnumerator Make() => ResetFunc(value);

  public static ResetableEnumeratorOne<T> CreateCorotineTask(ResetFunOne<T> eFunc, T value) {
    var made = new ResetableEnumeratorOne<T> { ResetFunc = eFunc, value = value };
    made.Reset();
    return made;
  }
}

public class ResetableEnumeratorTwo<T, K> : ResetableEnumeratorWithArguments {
  public ResetFunTwo<T, K> ResetFunc;
  public T value;
  public K valuetwo;
  internal override IEnumerator Make() => ResetFunc(value, valuetwo);

  public static ResetableEnumeratorTwo<T, K> CreateCorotineTask(ResetFunTwo<T, K> eFunc, T value, K valuetwo) {
    var made = new ResetableEnumeratorTwo<T, K> { ResetFunc = eFunc, value = value, valuetwo = valuetwo };
    made.Reset();
    return made;
  }
}

public class ResetableEnumeratorThree<T, K, L> : ResetableEnumeratorWithArguments {
  public ResetFunThree<T, K, L> ResetFunc;
  public T value;
  public K valuetwo;
  public L valuethree;
  internal override IEnumerator Make() => ResetFunc(value, valuetwo, valuethree);

  public static ResetableEnumeratorThree<T, K, L> CreateCorotineTask(ResetFunThree<T, K, L> eFunc, T value, K valuetwo,
      L valuethree) {
    var made = new ResetableEnumeratorThree<T, K, L> {
      ResetFunc = eFunc, value = value, valuetwo = valuetwo, valuethree = valuethree
    };
    made.Reset();
    return made;
  }
}

public class ResetableEnumeratorFour<T, K, L, H> : ResetableEnumeratorWithArguments {
  public ResetFunFour<T, K, L, H> ResetFunc;
  public T value;
  public K valuetwo;
  public L valuethree;
  public H valuefour;
  internal override IEnumerator Make() => ResetFunc(value, valuetwo, valuethree, valuefour);

  public static ResetableEnumeratorFour<T, K, L, H> CreateCorotineTask(ResetFunFour<T, K, L, H> eFunc, T value,
      K valuetwo, L valuethree, H valuefour) {
    var made = new ResetableEnumeratorFour<T, K, L, H> {
      ResetFunc = eFunc, value = value, valuetwo = valuetwo, valuethree = valuethree, valuefour = valuefour
    };
    made.Reset();
    return made;
  }
}

partial class CoroutineTask {
  // On the host that other scenes beside the active one leave alone:
  public static CoroutineTask SetCoroutineTask(Func<IEnumerator> eFunc, string name = "", bool autoStart = true) =>
      Set(eFunc, name, autoStart, true, false);
  public static CoroutineTask SetCoroutineTask<T>(ResetFunOne<T> eFunc, T value, string name = "",
      bool autoStart = true) =>
      Set(ResetableEnumeratorOne<T>.CreateCorotineTask(eFunc, value), eFunc, name, autoStart, true, false);
  public static CoroutineTask SetCoroutineTask<T, Q>(ResetFunTwo<T, Q> eFunc, T value, Q valuetwo, string name = "",
      bool autoStart = true) =>
      Set(ResetableEnumeratorTwo<T, Q>.CreateCorotineTask(eFunc, value, valuetwo), eFunc, name, autoStart, true, false);
  public static CoroutineTask SetCoroutineTask<T, Q, L>(ResetFunThree<T, Q, L> eFunc, T value, Q valuetwo, L valuethree,
      string name = "", bool autoStart = true) =>
      Set(ResetableEnumeratorThree<T, Q, L>.CreateCorotineTask(eFunc, value, valuetwo, valuethree), eFunc, name,
          autoStart, true, false);
  public static CoroutineTask SetCoroutineTask<T, Q, L, K>(ResetFunFour<T, Q, L, K> eFunc, T value, Q valuetwo,
      L valuethree, K valuefour, string name = "", bool autoStart = true) =>
      Set(ResetableEnumeratorFour<T, Q, L, K>.CreateCorotineTask(eFunc, value, valuetwo, valuethree, valuefour), eFunc,
          name, autoStart, true, false);

  // On the host of the active scene:
  public static CoroutineTask SingleSetCoroutineTask(Func<IEnumerator> eFunc, string name = "",
      bool autoStart = true) => Set(eFunc, name, autoStart, false, false);
  public static CoroutineTask SingleSetCoroutineTask<T>(ResetFunOne<T> eFunc, T value, string name = "",
      bool autoStart = true) =>
      Set(ResetableEnumeratorOne<T>.CreateCorotineTask(eFunc, value), eFunc, name, autoStart, false, false);
  public static CoroutineTask SingleSetCoroutineTask<T, Q>(ResetFunTwo<T, Q> eFunc, T value, Q valuetwo,
      string name = "", bool autoStart = true) =>
      Set(ResetableEnumeratorTwo<T, Q>.CreateCorotineTask(eFunc, value, valuetwo), eFunc, name, autoStart, false, false);
  public static CoroutineTask SingleSetCoroutineTask<T, Q, L>(ResetFunThree<T, Q, L> eFunc, T value, Q valuetwo,
      L valuethree, string name = "", bool autoStart = true) =>
      Set(ResetableEnumeratorThree<T, Q, L>.CreateCorotineTask(eFunc, value, valuetwo, valuethree), eFunc, name,
          autoStart, false, false);
  public static CoroutineTask SingleSetCoroutineTask<T, Q, L, K>(ResetFunFour<T, Q, L, K> eFunc, T value, Q valuetwo,
      L valuethree, K valuefour, string name = "", bool autoStart = true) =>
      Set(ResetableEnumeratorFour<T, Q, L, K>.CreateCorotineTask(eFunc, value, valuetwo, valuethree, valuefour), eFunc,
          name, autoStart, false, false);

  // On the host that survives all scenes:
  public static CoroutineTask DontDestorySetCoroutineTask(Func<IEnumerator> eFunc, string name = "",
      bool autoStart = true) => Set(eFunc, name, autoStart, false, true);
  public static CoroutineTask DontDestorySetCoroutineTask<T>(ResetFunOne<T> eFunc, T value, string name = "",
      bool autoStart = true) =>
      Set(ResetableEnumeratorOne<T>.CreateCorotineTask(eFunc, value), eFunc, name, autoStart, false, true);
  public static CoroutineTask DontDestorySetCoroutineTask<T, Q>(ResetFunTwo<T, Q> eFunc, T value, Q valuetwo,
      string name = "", bool autoStart = true) =>
      Set(ResetableEnumeratorTwo<T, Q>.CreateCorotineTask(eFunc, value, valuetwo), eFunc, name, autoStart, false, true);
  public static CoroutineTask DontDestorySetCoroutineTask<T, Q, L>(ResetFunThree<T, Q, L> eFunc, T value, Q valuetwo,
      L valuethree, string name = "", bool autoStart = true) =>
      Set(ResetableEnumeratorThree<T, Q, L>.CreateCorotineTask(eFunc, value, valuetwo, valuethree), eFunc, name,
          autoStart, false, true);
  public static CoroutineTask DontDestorySetCoroutineTask<T, Q, L, K>(ResetFunFour<T, Q, L, K> eFunc, T value,
      Q valuetwo, L valuethree, K valuefour, string name = "", bool autoStart = true) =>
      Set(ResetableEnumeratorFour<T, Q, L, K>.CreateCorotineTask(eFunc, value, valuetwo, valuethree, valuefour), eFunc,
          name, autoStart, false, true);

  static CoroutineTask Set(Func<IEnumerator> eFunc, string name, bool autoStart, bool shared, bool kept) {
    ResetableEnumerator routine = ResetableEnumerator.CreateCorotineTask(eFunc);
    return TSetCoroutineTask(routine, routine.Reset, NameOf(eFunc, name), autoStart, shared, kept);
  }
  static CoroutineTask Set(ResetableEnumeratorWithArguments routine, Delegate eFunc, string name, bool autoStart,
      bool shared, bool kept) =>
      TSetCoroutineTask(routine, routine.Reset, NameOf(eFunc, name), autoStart, shared, kept);
  static string NameOf(Delegate eFunc, string name) => name == "" ? eFunc.Method.Name : name;
}

}
