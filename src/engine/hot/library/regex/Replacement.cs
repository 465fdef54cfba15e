using System.Collections.Generic;

namespace System.Text.RegularExpressions {
  /// A text with substitutions: "$1", "${name}", "$&", "$`", "$'", "$+", "$_" and "$$". Any other "$" is plain.
  sealed class Replacement : Scanner {
    readonly List<MatchEvaluator> _pieces = new List<MatchEvaluator>();
    readonly GroupTable _groups;

    public Replacement(string replacement, GroupTable groups)
        : base(Argument.NotNull(replacement, nameof(replacement))) {
      _groups = groups;
      while (!AtEnd) {
        int start = At;
        MatchEvaluator piece = Take('$') ? Substitution() : null;
        if (piece == null) {
          int end = Text.IndexOf('$', start + 1);
          string plain = Text.Substring(start, (At = end < 0 ? Text.Length : end) - start);
          piece = match => plain;
        }
        _pieces.Add(piece);
      }
    }

    public string For(Match match) {
      string text = "";
      for (int i = 0; i < _pieces.Count; i++) text += _pieces[i](match);
      return text;
    }

    MatchEvaluator Substitution() {
      if (Take('$')) return match => "$";
      if (Take('`')) return match => match.Input.Substring(0, match.Index);
      if (Take('\'')) return match => match.Input.Substring(match.Index + match.Length);
      if (Take('_')) return match => match.Input;
      int place = Take('&') ? 0 : Take('+') ? _groups.Count - 1 : SeesDigit ? _groups.PlaceOf(Number()) : Braced();
      if (place < 0) return null;
      return match => match.Groups.Found[place].Value;
    }

    int Braced() {
      if (!Take('{')) return -1;
      string name = Word();
      return Take('}') ? _groups.PlaceOf(name) : -1;
    }
  }
}
