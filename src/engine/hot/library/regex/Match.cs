using System.Collections.Generic;

namespace System.Text.RegularExpressions {
  public class Capture {
    internal readonly string Input;

    internal Capture(string input, int start, int end) {
      Input = input;
      Index = start;
      Length = end - start;
    }

    public int Index { get; }
    public int Length { get; }
    public string Value => Input.Substring(Index, Length);
    public override string ToString() => Value;
  }

  /// As a capture it is the last of its own.
  public class Group : Capture {
    internal static readonly Group None = new Group("", "", 0, 0, false);

    readonly Match _match;
    readonly int _last;
    CaptureCollection _captures;

    internal Group(string name, string input, int start, int end, bool success) : base(input, start, end) {
      Name = name;
      Success = success;
    }

    internal Group(string name, Match match, int last)
        : this(name, match.Input, match.Noted(last, 0), match.Noted(last, 1), last != 0) {
      _match = match;
      _last = last;
    }

    public string Name { get; }
    public bool Success { get; }
    public CaptureCollection Captures => _captures ?? (_captures = new CaptureCollection(AllCaptures()));

    List<Capture> AllCaptures() {
      var all = new List<Capture>();
      if (Success) all.Add(this);
      for (int at = _last; at != 0 && (at = _match.Noted(at, 2)) != 0;) {
        all.Add(new Capture(Input, _match.Noted(at, 0), _match.Noted(at, 1)));
      }
      all.Reverse();
      return all;
    }
  }

  public class Match : Group {
    readonly Regex _regex;
    readonly int[] _noted;  // as `Matcher.Captures` gives them
    readonly int _offset;   // of the part of the input that was searched
    readonly string _searched;
    GroupCollection _groups;

    Match() : base("0", "", 0, 0, false) {}

    internal Match(Regex regex, Matcher matcher, string input, string searched, int offset)
        : base("0", input, offset + Math.Min(matcher.Start, matcher.End), offset + Math.Max(matcher.Start, matcher.End),
               true) {
      _regex = regex;
      _noted = matcher.Captures();
      _searched = searched;
      _offset = offset;
    }

    public static Match Empty { get; } = new Match();
    public virtual GroupCollection Groups => _groups ?? (_groups = new GroupCollection(AllGroups(), _regex?.Groups));

    public Match NextMatch() {
      if (!Success) return this;
      int end = Index - _offset + (_regex.RightToLeft ? 0 : Length), step = _regex.RightToLeft ? -1 : 1;
      return _regex.Search(Input, _searched, _offset, end, Length == 0 ? end + step : end);
    }

    public virtual string Result(string replacement) =>
        Success ? new Replacement(replacement, _regex.Groups).For(this) :
        throw new NotSupportedException("Result cannot be called on a failed Match.");

    /// The start (0) or the end (1) of a capture, or the capture before it (2).
    internal int Noted(int capture, int what) =>
        capture == 0 ? 0 : _noted[_regex.Groups.Count + capture + what] + (what < 2 ? _offset : 0);

    List<Group> AllGroups() {
      int count = _regex?.Groups.Count ?? 1;
      var all = new List<Group>(count) {this};
      for (int i = 1; i < count; i++) all.Add(new Group(_regex.Groups.Names[i], this, _noted[i]));
      return all;
    }
  }
}
