using static System.Text.RegularExpressions.Node;
using static System.Text.RegularExpressions.RegexOptions;

namespace System.Text.RegularExpressions {
  sealed class Parser : Scanner {
    readonly GroupTable _groups;
    RegexOptions _options;
    int _unnamed;

    Parser(string pattern, RegexOptions options, GroupTable groups) : base(pattern) {
      _options = options;
      _groups = groups;
    }

    /// Fills `groups`. A pattern may refer to a group before it has it, so it is read twice.
    public static Node Parse(string pattern, RegexOptions options, GroupTable groups) {
      var first = new Parser(pattern, options, groups);
      first.Choice();
      if (!first.AtEnd) throw first.Fault("Too many )'s.");
      groups.Complete(first._unnamed);
      return new Parser(pattern, options, groups).Choice();
    }

    bool Has(RegexOptions option) => (_options & option) != 0;

    Node Choice() {
      var choice = new Node(Form.Choice, Sequence());
      while (Take('|')) choice.Parts.Add(Sequence());
      return choice.Parts.Count == 1 ? choice.Parts[0] : choice;
    }

    Node Sequence() {
      var sequence = new Node(Form.Sequence);
      Node last = null;
      for (SkipBlanks(); !AtEnd && Next != '|' && Next != ')'; SkipBlanks()) {
        int start = At;
        if (Quantifier(out int least, out int most)) {
          throw Fault(last?.Is == Form.Repeat
                      ? "Nested quantifier " + Text[start] + "." : "Quantifier {x,y} following nothing.");
        }
        Node node = Atom();
        if (node == null) continue;
        SkipBlanks();
        if (Quantifier(out least, out most)) {
          node = new Node(Form.Repeat, node) {Least = least, Most = most, IsLazy = Take('?')};
        }
        if (node.Is == Form.Text && last?.Is == Form.Text) last.Text += node.Text;
        else sequence.Parts.Add(last = node);
      }
      return sequence.Parts.Count == 1 ? last : sequence;
    }

    void SkipBlanks() {
      for (bool isFree = Has(IgnorePatternWhitespace); !AtEnd;) {
        if (isFree && char.IsWhiteSpace(Next)) At++;
        else if (isFree && Next == '#') At = (Text + "\n").IndexOf('\n', At);
        else if (!Take("(?#")) break;
        else if ((At = Text.IndexOf(')', At) + 1) == 0) throw Fault("Unterminated (?#...) comment.");
      }
    }

    bool Quantifier(out int least, out int most) {
      int start = At;
      least = Next == '+' ? 1 : 0;
      most = Next == '?' ? 1 : int.MaxValue;
      if (Take('*') || Take('+') || Take('?')) return true;
      if (!Take('{') || !SeesDigit) return BackTo(start);
      least = Number();
      most = !Take(',') ? least : SeesDigit ? Number() : most;
      if (!Take('}')) return BackTo(start);
      return least <= most ? true : throw Fault("Illegal {x,y} with x > y.");
    }

    /// Null for what only sets options.
    Node Atom() {
      char c = Text[At++];
      switch (c) {
        case '(': return Group();
        case '[': return Of(Class());
        case '.': return Of(Has(Singleline) ? CharSet.Any : CharSet.NotNewLine);
        case '^': return Of(Has(Multiline) ? Anchor.LineStart : Anchor.Start);
        case '$': return Of(Has(Multiline) ? Anchor.LineEnd : Anchor.EndOrLastNewLine);
        case '\\': return Backslash();
        default: return Literal(c);
      }
    }

    Node Literal(char c) => Has(IgnoreCase) && char.ToLower(c) != char.ToUpper(c)
        ? Of(CharSet.Of(c, true)) : new Node(Form.Text) {Text = c.ToString()};

    Node Backslash() {
      int anchor = "AzZ\0\0bBG".IndexOf(Next), start = At;
      if (Next != '\0' && anchor >= 0 && Take(Next)) return Of((Anchor)anchor);
      if (Shorthand() is CharSet set) return Of(set);
      if (Take("k<") || Take("k'")) {
        char end = Text[At - 1] == '<' ? '>' : '\'';
        string name = Word();
        return Take(end) ? Reference(name) : throw Fault("Malformed \\k<...> named back reference.");
      }
      if (SeesDigit && Next != '0') {
        int number = Number();
        if (number < 10 || !_groups.IsComplete || _groups.PlaceOf(number) >= 0) return Reference(number.ToString());
        At = start;
      }
      return Literal(Escaped());
    }

    Node Reference(string name) => new Node(Form.Reference) {Group = PlaceOf(name), IgnoresCase = Has(IgnoreCase)};

    int PlaceOf(string name) => !_groups.IsComplete || _groups.PlaceOf(name) >= 0 ? _groups.PlaceOf(name) :
        throw Fault("Reference to undefined group " + (name != "" && char.IsDigit(name[0]) ? "number " : "name ") +
                    name + ".");

    /// A class that stands after a backslash, or null.
    CharSet Shorthand() {
      char c = Next;
      if ("dDwWsSpP".IndexOf(c) < 0) return null;
      At++;
      if (c == 'p' || c == 'P') return c == 'p' ? Property() : Property().Inverse();
      CharSet set = c == 'd' ? CharSet.Digit : c == 'w' ? CharSet.Word : c == 's' ? CharSet.Space :
                    c == 'D' ? CharSet.NotDigit : c == 'W' ? CharSet.NotWord : CharSet.NotSpace;
      if (!Has(ECMAScript)) return set;
      CharSet beyondAscii = CharSet.Named("IsBasicLatin").Inverse();
      return char.IsLower(c) ? new CharSet().Add(set).Seal(false, false, beyondAscii)
                             : new CharSet().Add(set).Add(beyondAscii).Seal(false);
    }

    CharSet Property() {
      int end = Text.IndexOf('}', At);
      if (!Take('{') || end < 0) throw Fault("Incomplete \\p{X} character escape.");
      string name = Text.Substring(At, end - At);
      At = end + 1;
      CharSet set = CharSet.Named(name) ?? throw Fault("Unknown property '" + name + "'.");
      return Has(IgnoreCase) ? new CharSet().Add(set).Seal(false, true) : set;
    }

    CharSet Class() {
      var set = new CharSet();
      bool isNegated = Take('^');
      for (int start = At; At == start || !Take(']');) {
        if (AtEnd) throw Fault("Unterminated [] set.");
        if (At > start && Take("-[")) {
          set.Seal(isNegated, Has(IgnoreCase), Class());
          return Take(']') ? set : throw Fault("A subtraction must be the last element in a character class.");
        }
        AddMember(set);
      }
      return set.Seal(isNegated, Has(IgnoreCase));
    }

    void AddMember(CharSet set) {
      bool isEscaped = Take('\\');
      if (isEscaped && Shorthand() is CharSet part) {
        set.Add(part);
        return;
      }
      char first = isEscaped ? Escaped() : Text[At++], last = first;
      if (At + 1 < Text.Length && Text[At + 1] != ']' && Text[At + 1] != '[' && Take('-')) {
        last = Take('\\') ? Escaped() : Text[At++];
      }
      set.Add(first, first <= last ? last : throw Fault("[x-y] range in reverse order."));
    }

    Node Group() {
      RegexOptions outer = _options;
      Node group = !Take('?')
          ? (Has(ExplicitCapture) ? new Node(Form.Sequence) : Capture((++_unnamed).ToString())) : Special();
      if (group == null) return null;
      if (group.Is == Form.Condition) AddWays(group);
      else group.Parts.Add(Choice());
      _options = outer;
      return Take(')') ? group : throw Fault("Not enough )'s.");
    }

    Node Capture(string name) {
      if (!_groups.IsComplete) _groups.Declare(name);
      return new Node(Form.Capture) {Group = PlaceOf(name)};
    }

    /// The head of a group that begins with "(?".
    Node Special() {
      if (Take('>')) return new Node(Form.Atomic);
      if (Take('=') || Take('!')) return new Node(Form.Look) {IsNegated = Text[At - 1] == '!'};
      if (Take("<=") || Take("<!")) return new Node(Form.Look) {IsNegated = Text[At - 1] == '!', IsBehind = true};
      if (Take('<')) return NamedCapture('>');
      if (Take('\'')) return NamedCapture('\'');
      if (Take('(')) return Condition();
      for (bool isOn = true; !Take(':'); At++) {
        if (Take(')')) return null;
        int letter = "imn\0sx".IndexOf(char.ToLower(Next));
        if (Next == '-' || Next == '+') isOn = Next == '+';
        else if (letter < 0 || Next == '\0') throw Fault("Unrecognized grouping construct.");
        else _options = isOn ? _options | (RegexOptions)(1 << letter) : _options & ~(RegexOptions)(1 << letter);
      }
      return new Node(Form.Sequence);
    }

    Node NamedCapture(char end) {
      string name = Word();
      bool isBalanced = Take('-');
      int balanced = isBalanced ? PlaceOf(Word()) : -1;
      bool isValid = name == "" ? isBalanced :
          !char.IsDigit(name[0]) || int.TryParse(name, out int number) && number > 0;
      if (!isValid || !Take(end)) throw Fault("Invalid group name: Group names must begin with a word character.");
      Node capture = name == "" ? new Node(Form.Capture) : Capture(name);
      capture.Balanced = balanced;
      return capture;
    }

    Node Condition() {
      int start = At;
      string name = Word();
      if (name != "" && Take(')') && (char.IsDigit(name[0]) || _groups.PlaceOf(name) >= 0)) {
        return new Node(Form.Condition) {Group = PlaceOf(name)};
      }
      At = start;
      Node test = Next == '?' ? Group() : Choice();
      if (test == null || Text[start] != '?' && !Take(')')) throw Fault("Illegal conditional (?(...)) expression.");
      return new Node(Form.Condition, test);
    }

    void AddWays(Node condition) {
      condition.Parts.Insert(0, Sequence());
      condition.Parts.Insert(1, Take('|') ? Sequence() : new Node(Form.Sequence));
      if (Next == '|') throw Fault("Too many | in (?()|).");
    }
  }
}
