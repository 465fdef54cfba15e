using System.Collections.Generic;
using System.Runtime.Serialization;
using System.Threading;

namespace System.Text.RegularExpressions {
  [Flags]
  public enum RegexOptions {
    None = 0, IgnoreCase = 1, Multiline = 2, ExplicitCapture = 4, Compiled = 8, Singleline = 16,
    IgnorePatternWhitespace = 32, RightToLeft = 64, ECMAScript = 256, CultureInvariant = 512,
  }

  public delegate string MatchEvaluator(Match match);

  public class RegexMatchTimeoutException : TimeoutException {
    public RegexMatchTimeoutException(string regexInput, string regexPattern, TimeSpan matchTimeout)
        : base("The RegEx engine has timed out while trying to match a pattern to an input string.") {
      Input = regexInput;
      Pattern = regexPattern;
      MatchTimeout = matchTimeout;
    }
    protected RegexMatchTimeoutException(SerializationInfo info, StreamingContext context) : base(info, context) {}

    public string Input { get; }
    public string Pattern { get; }
    public TimeSpan MatchTimeout { get; }
  }

  public partial class Regex {
    public static readonly TimeSpan InfiniteMatchTimeout = Timeout.InfiniteTimeSpan;

    readonly string _pattern;
    readonly Program _program;
    Matcher _idle;

    public Regex(string pattern) : this(pattern, RegexOptions.None) {}
    public Regex(string pattern, RegexOptions options) : this(pattern, options, InfiniteMatchTimeout) {}
    public Regex(string pattern, RegexOptions options, TimeSpan matchTimeout) {
      if ((uint)options >= 1024) throw new ArgumentOutOfRangeException(nameof(options));
      if (matchTimeout <= TimeSpan.Zero && matchTimeout != InfiniteMatchTimeout) {
        throw new ArgumentOutOfRangeException(nameof(matchTimeout));
      }
      _program = new Program(_pattern = Argument.NotNull(pattern, nameof(pattern)), Options = options);
      MatchTimeout = matchTimeout;
    }

    public RegexOptions Options { get; }
    public TimeSpan MatchTimeout { get; }
    public bool RightToLeft => _program.Direction < 0;
    internal GroupTable Groups => _program.Groups;
    public override string ToString() => _pattern;

    public string[] GetGroupNames() => Groups.Names.ToArray();
    public int[] GetGroupNumbers() => Groups.Numbers.ToArray();
    public string GroupNameFromNumber(int i) => Groups.PlaceOf(i) < 0 ? "" : Groups.Names[Groups.PlaceOf(i)];
    public int GroupNumberFromName(string name) =>
        Groups.PlaceOf(Argument.NotNull(name, nameof(name))) < 0 ? -1 : Groups.Numbers[Groups.PlaceOf(name)];

    public bool IsMatch(string input) => Match(input).Success;
    public bool IsMatch(string input, int startat) => Match(input, startat).Success;
    public Match Match(string input) => Match(input, StartOf(input));
    public Match Match(string input, int startat) => Search(input, input, 0, Checked(input, startat), startat);

    public Match Match(string input, int beginning, int length) {
      string part = Argument.NotNull(input, nameof(input)).Substring(beginning, length);
      return Search(input, part, beginning, StartOf(part), StartOf(part));
    }

    public MatchCollection Matches(string input) => Matches(input, StartOf(input));
    public MatchCollection Matches(string input, int startat) {
      Checked(input, startat);
      return new MatchCollection(() => Match(input, startat));
    }

    public string Replace(string input, string replacement) => Replace(input, replacement, -1);
    public string Replace(string input, string replacement, int count) =>
        Replace(input, replacement, count, StartOf(input));
    public string Replace(string input, string replacement, int count, int startat) =>
        Replace(input, new Replacement(replacement, Groups).For, count, startat);
    public string Replace(string input, MatchEvaluator evaluator) => Replace(input, evaluator, -1);
    public string Replace(string input, MatchEvaluator evaluator, int count) =>
        Replace(input, evaluator, count, StartOf(input));
    public string Replace(string input, MatchEvaluator evaluator, int count, int startat) {
      Argument.NotNull(evaluator, nameof(evaluator));
      if (count < -1) throw new ArgumentOutOfRangeException(nameof(count), "Count cannot be less than -1.");
      return string.Concat(Cut(input, count, startat, (match, pieces) => pieces.Add(evaluator(match))));
    }

    public string[] Split(string input) => Split(input, 0);
    public string[] Split(string input, int count) => Split(input, count, StartOf(input));
    public string[] Split(string input, int count, int startat) =>
        Cut(input, Argument.NotNegative(count, nameof(count)) - 1, startat, (match, pieces) => {
          for (int i = 1; i < Groups.Count; i++) {
            if (match.Groups.Found[i].Success) pieces.Add(match.Groups.Found[i].Value);
          }
        });

    /// `searched` lies at `offset` in `input`, and the positions are its own.
    internal Match Search(string input, string searched, int offset, int searchStart, int first) {
      Matcher matcher = Interlocked.Exchange(ref _idle, null) ?? new Matcher(this, _program);
      Match match = matcher.Find(searched, searchStart, first) ? new Match(this, matcher, input, searched, offset)
                                                               : RegularExpressions.Match.Empty;
      _idle = matcher;
      return match;
    }

    int StartOf(string input) => RightToLeft ? input?.Length ?? 0 : 0;

    static int Checked(string input, int startat) =>
        (uint)startat <= Argument.NotNull(input, nameof(input)).Length ? startat :
        throw new ArgumentOutOfRangeException(nameof(startat),
                                              "Start index cannot be less than 0 or greater than input length.");

    /// The texts between the first `count` matches (-1 for all), with what `add` puts in the place of each.
    string[] Cut(string input, int count, int startat, Action<Match, List<string>> add) {
      Checked(input, startat);
      var pieces = new List<string>();
      int start = 0, end = input.Length;  // of what is left
      for (Match match = null; count-- != 0 && (match = match?.NextMatch() ?? Match(input, startat)).Success;) {
        int after = match.Index + match.Length;
        pieces.Add(RightToLeft ? input.Substring(after, end - after) : input.Substring(start, match.Index - start));
        add(match, pieces);
        if (RightToLeft) end = match.Index;
        else start = after;
      }
      pieces.Add(input.Substring(start, end - start));
      if (RightToLeft) pieces.Reverse();
      return pieces.ToArray();
    }
  }
}
