using System;
using System.Collections.Generic;
using System.Globalization;

// A pocket calculator with variables: a tokenizer and a parser by precedence.
enum Kind { Number, Name, Sign, End }

struct Token {
  public Kind Kind;
  public string Text;
  public int Column;
}

class SyntaxError : Exception {
  public SyntaxError(string what, Token at) : base($"{what} at column {at.Column + 1}") {}
}

class Calculator {
  readonly Dictionary<string, double> variables =
      new Dictionary<string, double>(StringComparer.OrdinalIgnoreCase) {{"pi", Math.PI}};
  readonly Dictionary<string, Func<double, double>> functions = new Dictionary<string, Func<double, double>> {
    {"sqrt", Math.Sqrt}, {"sin", Math.Sin}, {"abs", Math.Abs}, {"floor", Math.Floor}, {"round", Math.Round},
    {"ln", Math.Log},
  };
  Queue<Token> tokens;

  static IEnumerable<Token> Tokenize(string line) {
    for (int i = 0; i < line.Length;) {
      int start = i;
      char c = line[i++];
      if (char.IsWhiteSpace(c)) continue;
      Kind kind = char.IsDigit(c) ? Kind.Number : char.IsLetter(c) ? Kind.Name : Kind.Sign;
      while (kind != Kind.Sign && i < line.Length && (char.IsLetterOrDigit(line, i) || line[i] == '.')) i++;
      yield return new Token {Kind = kind, Text = line.Substring(start, i - start), Column = start};
    }
    yield return new Token {Kind = Kind.End, Text = "end", Column = line.Length};
  }

  void Expect(string text) {
    Token token = tokens.Dequeue();
    if (token.Text != text) throw new SyntaxError("expected " + text, token);
  }

  double Atom() {
    Token token = tokens.Dequeue();
    if (token.Kind == Kind.Number) {
      if (token.Text.StartsWith("0x")) return long.Parse(token.Text.Substring(2), NumberStyles.HexNumber);
      if (double.TryParse(token.Text, NumberStyles.Float, CultureInfo.InvariantCulture,
                          out double number)) return number;
      throw new SyntaxError("bad number", token);
    }
    if (token.Text == "-") return -Expression(3);
    if (token.Text == "(") {
      double inner = Expression(1);
      Expect(")");
      return inner;
    }
    if (functions.TryGetValue(token.Text.ToLower(), out var function)) return function(Atom());
    if (variables.TryGetValue(token.Text, out double value)) return value;
    throw new SyntaxError(string.Format("unexpected '{0}'", token.Text), token);
  }

  double Expression(int lowest) {
    double left = Atom();
    while (true) {
      char sign = tokens.Peek().Text[0];
      int level = "+-".Contains(sign) ? 1 : "*/%".IndexOf(sign) >= 0 ? 2 : sign == '^' ? 3 : 0;
      if (level < lowest) return left;
      tokens.Dequeue();
      double right = Expression(sign == '^' ? level : level + 1);
      switch (sign) {
        case '+': left += right; break;
        case '-': left -= right; break;
        case '*': left *= right; break;
        case '/': left /= right; break;
        case '%': left %= right; break;
        default: left = Math.Pow(left, right); break;
      }
    }
  }

  double Run(string line) {
    string[] sides = line.Split('=');
    tokens = new Queue<Token>(Tokenize(sides[sides.Length - 1]));
    double value = Expression(1);
    Expect("end");
    return variables[sides.Length > 1 ? sides[0].Trim() : "ans"] = value;
  }

  static void Main() {
    var calculator = new Calculator();
    const string session =
        "1 + 2 * 3; 2^3^2; -2^2; r = 2.5; PI * R^2; ans / 1e9; 0.1 + 0.2; 0xFF % 16; 2^64; SQRT(2);" +
                           "round 2.5 + floor(-0.5); ln(10) * sin(1); (1 + 2; 1.2.3; 4 * oops; 1 2";
    foreach (string line in session.Split(';')) {
      Console.Write(line.Trim().PadRight(26, '.'));
      try {
        Console.WriteLine(calculator.Run(line.Trim()));
      } catch (SyntaxError error) {
        Console.WriteLine(error.Message);
      }
    }
  }
}
