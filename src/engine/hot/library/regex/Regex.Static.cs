namespace System.Text.RegularExpressions {
  public partial class Regex {
    /// The patterns of the static methods, the one that was used last first. Threads may race: that only loses entries.
    static Regex[] _cache = new Regex[32];

    public static int CacheSize {
      get => _cache.Length;
      set => _cache = new Regex[Argument.NotNegative(value, nameof(value))];
    }

    public static bool IsMatch(string input, string pattern) =>
        Cached(pattern, RegexOptions.None, InfiniteMatchTimeout).IsMatch(input);
    public static bool IsMatch(string input, string pattern, RegexOptions options) =>
        Cached(pattern, options, InfiniteMatchTimeout).IsMatch(input);
    public static bool IsMatch(string input, string pattern, RegexOptions options, TimeSpan matchTimeout) =>
        Cached(pattern, options, matchTimeout).IsMatch(input);

    public static Match Match(string input, string pattern) =>
        Cached(pattern, RegexOptions.None, InfiniteMatchTimeout).Match(input);
    public static Match Match(string input, string pattern, RegexOptions options) =>
        Cached(pattern, options, InfiniteMatchTimeout).Match(input);
    public static Match Match(string input, string pattern, RegexOptions options, TimeSpan matchTimeout) =>
        Cached(pattern, options, matchTimeout).Match(input);

    public static MatchCollection Matches(string input, string pattern) =>
        Cached(pattern, RegexOptions.None, InfiniteMatchTimeout).Matches(input);
    public static MatchCollection Matches(string input, string pattern, RegexOptions options) =>
        Cached(pattern, options, InfiniteMatchTimeout).Matches(input);
    public static MatchCollection Matches(string input, string pattern, RegexOptions options, TimeSpan matchTimeout) =>
        Cached(pattern, options, matchTimeout).Matches(input);

    public static string[] Split(string input, string pattern) =>
        Cached(pattern, RegexOptions.None, InfiniteMatchTimeout).Split(input);
    public static string[] Split(string input, string pattern, RegexOptions options) =>
        Cached(pattern, options, InfiniteMatchTimeout).Split(input);
    public static string[] Split(string input, string pattern, RegexOptions options, TimeSpan matchTimeout) =>
        Cached(pattern, options, matchTimeout).Split(input);

    public static string Replace(string input, string pattern, string replacement) =>
        Cached(pattern, RegexOptions.None, InfiniteMatchTimeout).Replace(input, replacement);
    public static string Replace(string input, string pattern, string replacement, RegexOptions options) =>
        Cached(pattern, options, InfiniteMatchTimeout).Replace(input, replacement);
    public static string Replace(string input, string pattern, string replacement, RegexOptions options,
                                 TimeSpan matchTimeout) =>
        Cached(pattern, options, matchTimeout).Replace(input, replacement);

    public static string Replace(string input, string pattern, MatchEvaluator evaluator) =>
        Cached(pattern, RegexOptions.None, InfiniteMatchTimeout).Replace(input, evaluator);
    public static string Replace(string input, string pattern, MatchEvaluator evaluator, RegexOptions options) =>
        Cached(pattern, options, InfiniteMatchTimeout).Replace(input, evaluator);
    public static string Replace(string input, string pattern, MatchEvaluator evaluator, RegexOptions options,
                                 TimeSpan matchTimeout) =>
        Cached(pattern, options, matchTimeout).Replace(input, evaluator);

    public static string Escape(string str) {
      var text = new StringBuilder();
      foreach (char c in Argument.NotNull(str, nameof(str))) {
        int special = "\t\n\f\r #$()*+.?[\\^{|".IndexOf(c);
        if (special >= 0) text.Append('\\');
        text.Append((uint)special < 4 ? "tnfr"[special] : c);
      }
      return text.ToString();
    }

    public static string Unescape(string str) {
      var text = new StringBuilder();
      for (var scanner = new Scanner(Argument.NotNull(str, nameof(str))); !scanner.AtEnd;) {
        text.Append(scanner.Take('\\') ? scanner.Escaped() : str[scanner.At++]);
      }
      return text.ToString();
    }

    static Regex Cached(string pattern, RegexOptions options, TimeSpan timeout) {
      Regex[] cache = _cache;
      Regex found = null;
      int place = 0;
      for (; found == null && place < cache.Length; place++) {
        Regex known = cache[place];
        if (known?._pattern == pattern && known?.Options == options && known.MatchTimeout == timeout) found = known;
      }
      found = found ?? new Regex(pattern, options, timeout);
      while (--place >= 0) cache[place] = place > 0 ? cache[place - 1] : found;
      return found;
    }
  }
}
