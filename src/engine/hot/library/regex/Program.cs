using System.Collections.Generic;

namespace System.Text.RegularExpressions {
  enum Op {
    Text,       // matches the text of `Node`
    One,        // matches one of `Set`
    Run,        // matches `Least` to `Most` of `Set`, as many as possible
    LazyRun,    // the same with as few as possible
    Anchor,
    Reference,  // matches what `Group` has captured
    Fork,       // goes on, and to `Target` should that fail; at once where the next character is not in `Set`
    Jump,
    Fail,
    Mark,       // notes the position in `Register`
    Capture,    // from the mark to here
    HasGroup,   // goes to `Target` unless `Group` has captured
    Enter,      // notes the height of the choices in the register after `Register`, and marks
    Cut,        // forgets the choices since `Enter`
    Rewind,     // returns to the mark
    BeginLoop,  // the register after `Register` counts the rounds
    Loop,       // goes on to another round, or to `Target`
    Round,      // counts, and marks
    Done,
  }

  sealed class Step {
    public Op Op;
    public int Direction;  // 1 or -1
    public int Target, Register;
    public Node Node;
    public CharSet Set;
    public int Least, Most;
  }

  /// A pattern as steps for the `Matcher`. The first registers are the groups'; the next counts the captures.
  sealed class Program {
    public readonly GroupTable Groups = new GroupTable();
    public readonly Step[] Steps;
    public readonly int Direction;
    /// What is known of a match's beginning. The first two may be null.
    public readonly string Prefix;
    public readonly CharSet Firsts;
    public readonly bool IsAnchored;
    /// The class of an endless run that the pattern begins with, or null. Where a match fails at the beginning of such
    /// a run, it fails all through it.
    public readonly CharSet LeadingRun;
    public int Registers;

    readonly List<Step> _steps = new List<Step>();

    public Program(string pattern, RegexOptions options) {
      Node root = Parser.Parse(pattern, options, Groups);
      Direction = (options & RegexOptions.RightToLeft) != 0 ? -1 : 1;
      Registers = Groups.Count + 1;
      Emit(root, Direction);
      Add(Op.Done);
      Steps = _steps.ToArray();
      Firsts = FirstsOf(root, Direction);
      Node lead = Direction > 0 ? root.Lead : null;
      Prefix = lead?.Text;
      IsAnchored = lead?.Is == Form.Anchor && (lead.Anchor == Anchor.Start || lead.Anchor == Anchor.SearchStart);
      Step first = _steps.Find(step => step.Op != Op.Mark);
      bool isEndless = (first.Op == Op.Run || first.Op == Op.LazyRun) && first.Most == int.MaxValue && Direction > 0;
      if (isEndless && !_steps.Exists(step => step.Op == Op.Reference)) LeadingRun = first.Set;
    }

    static CharSet FirstsOf(Node node, int direction) {
      var firsts = new CharSet();
      return direction < 0 || node.AddFirsts(firsts) ? null : firsts.Seal(false);
    }

    Step Add(Op op, int register = 0, Node node = null, int direction = 1, CharSet set = null) {
      var step = new Step {Op = op, Register = register, Node = node, Direction = direction, Set = set};
      step.Least = node?.Least ?? 0;
      step.Most = node?.Most ?? 0;
      _steps.Add(step);
      return step;
    }

    /// Gives the first of the two registers that it takes.
    int Begin(Op op) => Add(op, (Registers += 2) - 2).Register;
    void Land(Step jump) => jump.Target = _steps.Count;

    void Emit(Node node, int direction) {
      switch (node.Is) {
        case Form.Text: Add(Op.Text, 0, node, direction); break;
        case Form.Set: Add(Op.One, 0, node, direction, node.Set); break;
        case Form.Anchor: Add(Op.Anchor, 0, node); break;
        case Form.Reference: Add(Op.Reference, 0, node, direction); break;
        case Form.Choice: EmitChoice(node.Parts, direction); break;
        case Form.Repeat: EmitRepeat(node, direction); break;
        case Form.Capture: EmitBetween(Op.Mark, node, Op.Capture, direction); break;
        case Form.Atomic: EmitBetween(Op.Enter, node, Op.Cut, direction); break;
        case Form.Look: EmitLook(node); break;
        case Form.Condition: EmitCondition(node, direction); break;
        default:
          for (int i = 0, count = node.Parts.Count; i < count; i++) {
            Emit(node.Parts[direction > 0 ? i : count - 1 - i], direction);
          }
          break;
      }
    }

    void EmitBetween(Op before, Node node, Op after, int direction) {
      int register = Begin(before);
      Emit(node.Parts[0], direction);
      Add(after, register, node);
    }

    void EmitChoice(List<Node> ways, int direction) {
      var exits = new List<Step>();
      for (int i = 0; i < ways.Count - 1; i++) {
        Step fork = Add(Op.Fork, set: FirstsOf(ways[i], direction));
        Emit(ways[i], direction);
        exits.Add(Add(Op.Jump));
        Land(fork);
      }
      Emit(ways[ways.Count - 1], direction);
      exits.ForEach(Land);
    }

    void EmitRepeat(Node node, int direction) {
      Node body = node.Parts[0];
      while (body.Is == Form.Sequence && body.Parts.Count == 1) body = body.Parts[0];
      if (body.AsSet() is CharSet set) {
        Add(node.IsLazy ? Op.LazyRun : Op.Run, 0, node, direction, set);
      } else if (node.Least == 0 && node.Most == 1 && !node.IsLazy) {
        EmitChoice(new List<Node> {body, new Node(Form.Sequence)}, direction);
      } else {
        int register = Begin(Op.BeginLoop), top = _steps.Count;
        Step loop = Add(Op.Loop, register, node);
        Add(Op.Round, register);
        Emit(body, direction);
        Add(Op.Jump).Target = top;
        Land(loop);
      }
    }

    void EmitLook(Node node) {
      Step otherwise = EmitTest(node.Parts[0], node.IsBehind ? -1 : 1);
      Step passed = node.IsNegated ? otherwise : Add(Op.Jump);
      if (!node.IsNegated) Land(otherwise);
      Add(Op.Fail);
      Land(passed);
    }

    /// Goes on where `test` matches, without moving. Gives the jump for where it doesn't.
    Step EmitTest(Node test, int direction) {
      int register = Begin(Op.Enter);
      Step otherwise = Add(Op.Fork);
      Emit(test, direction);
      Add(Op.Cut, register);
      Add(Op.Rewind, register);
      return otherwise;
    }

    void EmitCondition(Node node, int direction) {
      Step otherwise = node.Group >= 0 ? Add(Op.HasGroup, 0, node) : EmitTest(node.Parts[2], direction);
      Emit(node.Parts[0], direction);
      Step exit = Add(Op.Jump);
      Land(otherwise);
      Emit(node.Parts[1], direction);
      Land(exit);
    }
  }
}
