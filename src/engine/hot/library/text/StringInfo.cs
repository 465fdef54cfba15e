using System.Collections;
using System.Collections.Generic;

namespace System.Globalization {
  /// A text element is a character, or a surrogate pair, with the combining marks that follow it.
  public class StringInfo {
    public StringInfo() : this("") {}
    public StringInfo(string value) { String = Argument.NotNull(value, nameof(value)); }

    public string String { get; set; }
    public int LengthInTextElements => ParseCombiningCharacters(String).Length;

    public string SubstringByTextElements(int startingTextElement) =>
        SubstringByTextElements(startingTextElement, LengthInTextElements - startingTextElement);

    public string SubstringByTextElements(int startingTextElement, int lengthInTextElements) {
      var bounds = new List<int>(ParseCombiningCharacters(String)) { String.Length };
      int start = bounds[startingTextElement];
      return String.Substring(start, bounds[startingTextElement + lengthInTextElements] - start);
    }

    public static int[] ParseCombiningCharacters(string str) {
      Argument.NotNull(str, nameof(str));
      var starts = new List<int>();
      for (int at = 0; at < str.Length; at = EndOfElement(str, at)) starts.Add(at);
      return starts.ToArray();
    }

    public static string GetNextTextElement(string str) => GetNextTextElement(str, 0);
    public static string GetNextTextElement(string str, int index) => index == Argument.NotNull(str, nameof(str)).Length
        ? ""
        : str.Substring(index, EndOfElement(str, index) - index);
    public static TextElementEnumerator GetTextElementEnumerator(string str) =>
        new TextElementEnumerator(Argument.NotNull(str, nameof(str)));

    static int EndOfElement(string text, int start) {
      int end = start + (char.IsSurrogatePair(text, start) ? 2 : 1);
      while (end < text.Length && IsMark(char.GetUnicodeCategory(text[end]))) end++;
      return end;
    }

    static bool IsMark(UnicodeCategory category) =>
        category >= UnicodeCategory.NonSpacingMark && category <= UnicodeCategory.EnclosingMark;
  }

  public class TextElementEnumerator : IEnumerator {
    readonly string _text;
    string _element = "";  // empty before the first and behind the last

    internal TextElementEnumerator(string text) { _text = text; }

    public int ElementIndex { get; private set; }
    public object Current => GetTextElement();

    public string GetTextElement() =>
        _element != "" ? _element : throw Misuse.Invalid("Enumeration has either not started or has already finished.");

    public bool MoveNext() {
      ElementIndex += _element.Length;
      _element = StringInfo.GetNextTextElement(_text, ElementIndex);
      return _element != "";
    }

    public void Reset() {
      ElementIndex = 0;
      _element = "";
    }
  }
}
