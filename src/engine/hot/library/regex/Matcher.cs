using System.Threading;

namespace System.Text.RegularExpressions {
  /// Runs a `Program` by backtracking, on stacks of its own. One search uses it at a time.
  sealed class Matcher {
    /// A way not yet tried. For a run, `Step` is the run's complement and `Limit` the last position that it may end at.
    struct Choice { public int Step, Position, Trail, Limit; }

    const int FailuresBetweenLooksAtTheClock = 4096;

    readonly Regex _regex;
    readonly Program _program;
    readonly Step[] _steps;
    readonly int[] _registers;
    readonly int _captureCount;  // the register that has it
    Choice[] _choices = new Choice[16];
    int[] _trail = new int[32];  // registers with their former values
    /// Three numbers each: start, end, and the group's capture before. A group's register has its last, or 0.
    int[] _captures = new int[48];
    int _choiceCount, _trailCount, _searchStart, _patience;
    long _began;
    string _text;

    public Matcher(Regex regex, Program program) {
      _regex = regex;
      _program = program;
      _steps = program.Steps;
      _registers = new int[program.Registers];
      _captureCount = program.Groups.Count;
    }

    /// Those of the last match.
    public int Start, End;

    /// The groups' last captures by their places, and then the captures, all in one array; null without groups.
    public int[] Captures() {
      if (_captureCount == 1) return null;
      var all = new int[_captureCount + _registers[_captureCount] + 3];
      Array.Copy(_registers, all, _captureCount);
      Array.Copy(_captures, 0, all, _captureCount, all.Length - _captureCount);
      return all;
    }

    /// Tries the positions from `first` on. `searchStart` is what \G stands for.
    public bool Find(string text, int searchStart, int first) {
      _text = text;
      _searchStart = searchStart;
      _began = 0;
      Undo(0);
      for (int at = first; (uint)at <= (uint)text.Length; at += _program.Direction) {
        if (!_program.IsAnchored && (at = Candidate(at)) < 0) break;
        if ((End = MatchAt(Start = at)) >= 0) return true;
        if (_program.IsAnchored) break;
        for (CharSet run = _program.LeadingRun; run != null && at < text.Length && run.Has(text[at]);) at++;
      }
      return false;
    }

    int Candidate(int at) {
      string text = _text;
      if (_program.Prefix != null) return text.IndexOf(_program.Prefix, at, StringComparison.Ordinal);
      CharSet firsts = _program.Firsts;
      if (firsts == null) return at;
      for (; at < text.Length; at++) {
        if (firsts.Has(text[at])) return at;
      }
      return -1;
    }

    /// Gives the match's end, or -1. So does each step, for the position after it.
    int MatchAt(int at) {
      Step[] steps = _steps;
      int[] registers = _registers;
      string text = _text;
      _choiceCount = 0;
      for (int next = 0;;) {
        Step step = steps[next++];
        switch (step.Op) {
          case Op.Text: at = Compare(step.Node.Text, 0, step.Node.Text.Length, at, step); break;
          case Op.One: at = Accepts(step, at) ? at + step.Direction : -1; break;
          case Op.Run: case Op.LazyRun: at = Run(step, next - 1, at); break;
          case Op.Anchor: at = IsAt(step.Node.Anchor, at) ? at : -1; break;
          case Op.Reference: at = Repeat(step, at); break;
          case Op.Fork:
            if (step.Set == null || at < text.Length && step.Set.Has(text[at])) Push(step.Target, at, 0);
            else next = step.Target;
            continue;
          case Op.Jump: next = step.Target; continue;
          case Op.Fail: at = -1; break;
          case Op.Mark: Set(step.Register, at); continue;
          case Op.Capture: at = Capture(step.Node, registers[step.Register], at); break;
          case Op.HasGroup: next = registers[step.Node.Group] != 0 ? next : step.Target; continue;
          case Op.Enter: SetPair(step.Register, at, _choiceCount); continue;
          case Op.Cut: _choiceCount = registers[step.Register + 1]; continue;
          case Op.Rewind: at = registers[step.Register]; continue;
          case Op.BeginLoop: SetPair(step.Register, -1, 0); continue;
          case Op.Loop: next = Loop(step, next, at); continue;
          case Op.Round: SetPair(step.Register, at, registers[step.Register + 1] + 1); continue;
          default: return at;
        }
        if (at < 0 && (at = Backtrack(out next)) < 0) return -1;
      }
    }

    int Backtrack(out int next) {
      if (--_patience < 0) LookAtTheClock();
      while (_choiceCount > 0) {
        ref Choice choice = ref _choices[--_choiceCount];
        Undo(choice.Trail);
        next = choice.Step;
        if (next >= 0) return choice.Position;
        Step run = _steps[~next];
        next = ~next + 1;
        int at = run.Op == Op.Run ? GiveBack(run, _steps[next], choice.Position, choice.Limit) :
                 Accepts(run, choice.Position) ? choice.Position + run.Direction : -1;
        if (at < 0) continue;
        choice.Position = at;
        if (at != choice.Limit) _choiceCount++;
        return at;
      }
      Undo(next = 0);
      return -1;
    }

    /// Shortens a run by one, or as far as it takes for a text that follows to have a chance.
    int GiveBack(Step run, Step following, int at, int limit) {
      if (following.Op != Op.Text || run.Direction < 0) return at - run.Direction;
      char wanted = following.Node.Text[0];
      while (--at >= limit) {
        if (_text[at] == wanted) return at;
      }
      return -1;
    }

    bool Accepts(Step step, int at) {
      at += step.Direction >> 1;
      return (uint)at < (uint)_text.Length && step.Set.Has(_text[at]);
    }

    int Run(Step step, int index, int at) {
      int direction = step.Direction, room = direction > 0 ? _text.Length - at : at;
      if (room < step.Least) return -1;
      int nearest = at + step.Least * direction, farthest = at + Math.Min(room, step.Most) * direction;
      int end = step.Op == Op.Run ? farthest : nearest;
      string text = _text;
      CharSet set = step.Set;
      if (direction > 0) {
        while (at < end && set.Has(text[at])) at++;
      } else {
        while (at > end && set.Has(text[at - 1])) at--;
      }
      if ((at - nearest) * direction < 0) return -1;
      int limit = step.Op == Op.Run ? nearest : farthest;
      if (at != limit) Push(~index, at, limit);
      return at;
    }

    /// Gives the next step. A round that matched nothing is the last.
    int Loop(Step step, int round, int at) {
      int count = _registers[step.Register + 1];
      if (count < step.Least) return round;
      if (count == step.Most || _registers[step.Register] == at) return step.Target;
      Push(step.Node.IsLazy ? round : step.Target, at, 0);
      return step.Node.IsLazy ? step.Target : round;
    }

    int Compare(string wanted, int start, int length, int at, Step step) {
      string text = _text;
      int from = step.Direction > 0 ? at : at - length;
      if (from < 0 || length > text.Length - from) return -1;
      for (int i = 0; i < length; i++) {
        char a = wanted[start + i], b = text[from + i];
        if (a != b && !(step.Node.IgnoresCase && char.ToLower(a) == char.ToLower(b))) return -1;
      }
      return at + length * step.Direction;
    }

    int Repeat(Step step, int at) {
      int last = _registers[step.Node.Group];
      return last == 0 ? -1 : Compare(_text, _captures[last], _captures[last + 1] - _captures[last], at, step);
    }

    int Capture(Node node, int mark, int at) {
      int start = Math.Min(mark, at), end = Math.Max(mark, at);
      if (node.Balanced >= 0) {
        int taken = _registers[node.Balanced];
        if (taken == 0) return -1;
        Set(node.Balanced, _captures[taken + 2]);
        // What is captured then is the text between the two.
        int inner = Math.Min(end, _captures[taken + 1]), outer = Math.Max(start, _captures[taken]);
        start = Math.Min(inner, outer);
        end = Math.Max(inner, outer);
      }
      if (node.Group < 0) return at;
      int place = _registers[_captureCount] + 3;
      if (place == _captures.Length) Array.Resize(ref _captures, place * 2);
      _captures[place] = start;
      _captures[place + 1] = end;
      _captures[place + 2] = _registers[node.Group];
      Set(_captureCount, place);
      Set(node.Group, place);
      return at;
    }

    bool IsAt(Anchor anchor, int at) {
      switch (anchor) {
        case Anchor.Start: return at == 0;
        case Anchor.End: return at == _text.Length;
        case Anchor.EndOrLastNewLine: return at == _text.Length || at == _text.Length - 1 && _text[at] == '\n';
        case Anchor.LineStart: return at == 0 || _text[at - 1] == '\n';
        case Anchor.LineEnd: return at == _text.Length || _text[at] == '\n';
        case Anchor.SearchStart: return at == _searchStart;
        default: return IsInWord(at - 1) != IsInWord(at) == (anchor == Anchor.Boundary);
      }
    }

    bool IsInWord(int at) => (uint)at < (uint)_text.Length && CharSet.Word.Has(_text[at]);

    void Push(int step, int position, int limit) {
      if (_choiceCount == _choices.Length) Array.Resize(ref _choices, _choiceCount * 2);
      _choices[_choiceCount++] = new Choice {Step = step, Position = position, Trail = _trailCount, Limit = limit};
    }

    void Set(int register, int value) {
      int count = _trailCount;
      if (count == _trail.Length) Array.Resize(ref _trail, count * 2);
      _trail[count] = register;
      _trail[count + 1] = _registers[register];
      _trailCount = count + 2;
      _registers[register] = value;
    }

    void SetPair(int register, int first, int second) {
      Set(register, first);
      Set(register + 1, second);
    }

    void Undo(int height) {
      for (int i = _trailCount - 2; i >= height; i -= 2) _registers[_trail[i]] = _trail[i + 1];
      _trailCount = height;
    }

    /// The time counts from the first look, so that a short search needs none.
    void LookAtTheClock() {
      _patience = FailuresBetweenLooksAtTheClock;
      TimeSpan timeout = _regex.MatchTimeout;
      if (timeout == Regex.InfiniteMatchTimeout) return;
      if (_began == 0) _began = Kernel.Now();
      if (Kernel.Now() - _began > timeout.Ticks) {
        throw new RegexMatchTimeoutException(_text, _regex.ToString(), timeout);
      }
    }
  }
}
