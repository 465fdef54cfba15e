using System;
using System.Threading.Tasks;

enum Mood { Calm = 1, Wild = 2 }

class MarkAttribute : Attribute {
  public Mood mood;
  public MarkAttribute(string text, int[] numbers, Type type) {}
}

[Mark("mark", new[] { 1, 2 }, typeof(Mirror), mood = Mood.Wild)]
class Mirror {
  public const long Limit = 5;
  public object held;
  public int Size { get; set; }
  public static string Say(Mood mood, ref int times) => mood.ToString();

  static async Task<int> Wait(Task<int> task) => await task + 1;

  static int Main() {
    object made = Activator.CreateInstance(typeof(Mirror));
    Type type = made.GetType();
    type.GetField("held").SetValue(made, type.GetField("Limit").GetValue(null));
    type.GetProperty("Size").SetValue(made, type.GetCustomAttributes(false).Length, null);
    type.GetMethod("Say").Invoke(null, new object[] { Mood.Calm, 2 });
    var source = new TaskCompletionSource<int>();
    Task<int> task = Wait(source.Task);
    source.SetResult(new WeakReference(made).IsAlive ? 1 : 0);
    return task.Result;
  }
}
