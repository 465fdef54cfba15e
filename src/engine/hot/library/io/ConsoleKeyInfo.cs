namespace System {
  public enum ConsoleKey {
    Backspace = 8, Tab, Enter = 13, Escape = 27, Spacebar = 32, PageUp, PageDown, End, Home, LeftArrow, UpArrow,
    RightArrow, DownArrow, Insert = 45, Delete, D0 = 48, D1, D2, D3, D4, D5, D6, D7, D8, D9,
    A = 65, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
  }

  [Flags]
  public enum ConsoleModifiers { Alt = 1, Shift = 2, Control = 4 }

  public struct ConsoleKeyInfo {
    public ConsoleKeyInfo(char keyChar, ConsoleKey key, bool shift, bool alt, bool control) {
      KeyChar = keyChar;
      Key = key;
      Modifiers = (alt ? ConsoleModifiers.Alt : 0) | (shift ? ConsoleModifiers.Shift : 0) |
                  (control ? ConsoleModifiers.Control : 0);
    }

    public char KeyChar { get; }
    public ConsoleKey Key { get; }
    public ConsoleModifiers Modifiers { get; }
    public static bool operator ==(ConsoleKeyInfo a, ConsoleKeyInfo b) => a.Equals(b);
    public static bool operator !=(ConsoleKeyInfo a, ConsoleKeyInfo b) => !a.Equals(b);

    internal static ConsoleKeyInfo Of(char c) {
      bool isOwnCode = c <= ' ' || (c < 128 && char.IsLetterOrDigit(c));
      ConsoleKey key = c == '\n' ? ConsoleKey.Enter : isOwnCode ? (ConsoleKey)char.ToUpper(c) : 0;
      return new ConsoleKeyInfo(c, key, char.IsUpper(c), false, false);
    }
  }
}
