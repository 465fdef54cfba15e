using System.Runtime.CompilerServices;

namespace System {
  /// `new string(...)` is a call of the static `Construct` with the same parameters.
  public sealed partial class String {
    public static readonly string Empty = "";

    String() {}

    public extern int Length { get; }
    [IndexerName("Chars")] public extern char this[int index] { get; }

    public static bool IsNullOrEmpty(string value) => (object)value == null || value.Length == 0;

    static extern bool AreEqual(string a, string b);
    public static bool operator ==(string a, string b) => AreEqual(a, b);
    public static bool operator !=(string a, string b) => !AreEqual(a, b);

    static extern string Joined(string a, string b, string c, string d);
    public static string Concat(string str0, string str1) => Joined(str0, str1, null, null);
    public static string Concat(string str0, string str1, string str2) => Joined(str0, str1, str2, null);
    public static string Concat(string str0, string str1, string str2, string str3) => Joined(str0, str1, str2, str3);
    public static string Concat(object arg0, object arg1) => Concat(arg0?.ToString(), arg1?.ToString());
    public static string Concat(object arg0, object arg1, object arg2) =>
        Concat(arg0?.ToString(), arg1?.ToString(), arg2?.ToString());

    public static string Concat(params object[] args) {
      string all = "";
      foreach (object part in args) all = Concat(all, part?.ToString());
      return all;
    }

    public static string Concat(params string[] values) => Concat((object[])values);
    public override string ToString() => this;
  }
}
