using System.Collections.Generic;

namespace System.Text.RegularExpressions {
  enum Anchor { Start, End, EndOrLastNewLine, LineStart, LineEnd, Boundary, NoBoundary, SearchStart }
  enum Form { Text, Set, Anchor, Sequence, Choice, Repeat, Capture, Reference, Atomic, Look, Condition }

  /// A part of a parsed pattern.
  sealed class Node {
    public readonly Form Is;
    /// A condition has its two ways, and then its test unless it asks for a group.
    public readonly List<Node> Parts;
    public string Text;
    public CharSet Set;
    public Anchor Anchor;
    public int Least, Most;
    /// Places in the table of groups, or -1. `Balanced` is the group that a capture takes its last from.
    public int Group = -1, Balanced = -1;
    public bool IsLazy, IsNegated, IsBehind, IgnoresCase;

    public Node(Form form, params Node[] parts) {
      Is = form;
      Parts = new List<Node>(parts);
    }

    public static Node Of(CharSet set) => new Node(Form.Set) {Set = set};
    public static Node Of(Anchor anchor) => new Node(Form.Anchor) {Anchor = anchor};

    /// Null unless it matches exactly one character.
    public CharSet AsSet() => Is == Form.Text && Text.Length == 1 ? CharSet.Of(Text[0], false) : Set;

    /// The text or anchor that every match begins with, if that is plain to see.
    public Node Lead => Is == Form.Text || Is == Form.Anchor ? this :
        (Is == Form.Sequence || Is == Form.Capture) && Parts.Count > 0 ? Parts[0].Lead : null;

    /// Adds the characters that a match may begin with. True where it may be empty, so that what follows counts too.
    public bool AddFirsts(CharSet firsts) {
      switch (Is) {
        case Form.Text: firsts.Add(Text[0], Text[0]); return false;
        case Form.Set: firsts.Add(Set); return false;
        case Form.Anchor: case Form.Look: return true;
        case Form.Sequence: case Form.Capture: case Form.Atomic:
          return Parts.TrueForAll(part => part.AddFirsts(firsts));
        case Form.Choice: return Parts.FindAll(part => part.AddFirsts(firsts)).Count > 0;
        case Form.Repeat: return Parts[0].AddFirsts(firsts) || Least == 0;
        default: firsts.Add(CharSet.Any); return true;
      }
    }
  }
}
