using System;
using System.Linq;
using System.Text;

namespace App.Main {

public static class StringExtention {
  static readonly char[] mCachedSplitCharArray = {'.'};

  public static bool IsNullOrEmpty(this string selfStr) => string.IsNullOrEmpty(selfStr);
  public static bool IsNotNullAndEmpty(this string selfStr) => !string.IsNullOrEmpty(selfStr);
  /// <summary>Whether there is nothing but white space.</summary>
  public static bool IsTrimNullOrEmpty(this string selfStr) => string.IsNullOrWhiteSpace(selfStr);
  public static bool IsTrimNotNullAndEmpty(this string selfStr) => !string.IsNullOrWhiteSpace(selfStr);
  public static bool HasSpace(this string input) => input.Contains(" ");
  public static bool HasChinese(this string input) => input.Any(letter => letter >= '\u4e00' && letter <= '\u9fa5');

  public static string[] Split(this string selfStr, char splitSymbol) {
    mCachedSplitCharArray[0] = splitSymbol;
    return selfStr.Split(mCachedSplitCharArray);
  }

  public static string UppercaseFirst(this string str) =>
      string.IsNullOrEmpty(str) ? str : char.ToUpper(str[0]) + str.Substring(1);
  public static string LowercaseFirst(this string str) =>
      string.IsNullOrEmpty(str) ? str : char.ToLower(str[0]) + str.Substring(1);
  public static string ToUnixLineEndings(this string str) => str.Replace("\r\n", "\n").Replace("\r", "\n");
  /// <summary>Makes words of a name: "myValueX" becomes "My Value X".</summary>
  public static string ToSpacedCamelCase(this string text) {
    var spaced = new StringBuilder();
    foreach (char letter in text.UppercaseFirst()) {
      if (char.IsUpper(letter) && spaced.Length > 0 && spaced[spaced.Length - 1] != ' ') spaced.Append(' ');
      spaced.Append(letter);
    }
    return spaced.ToString();
  }

  /// <summary>Puts the arguments into the text: <c>"{0} apples".FillFormat(3)</c>.</summary>
  public static string FillFormat(this string selfStr, params object[] args) => string.Format(selfStr, args);
  public static string AddPrefix(this string selfStr, string toPrefix) => toPrefix + selfStr;
  /// <summary>Begins a longer text, to which more can be appended.</summary>
  public static StringBuilder Append(this string selfStr, string toAppend) => new StringBuilder(selfStr).Append(toAppend);
  public static StringBuilder AppendFormat(this string selfStr, string toAppend, params object[] args) =>
      new StringBuilder(selfStr).AppendFormat(toAppend, args);

  // The number or time that the text holds, or else the default.
  public static int ToInt(this string selfStr, int defaulValue = 0) =>
      int.TryParse(selfStr, out int value) ? value : defaulValue;
  public static float ToFloat(this string selfStr, float defaulValue = 0) =>
      float.TryParse(selfStr, out float value) ? value : defaulValue;
  public static DateTime ToDateTime(this string selfStr, DateTime defaultValue = default(DateTime)) =>
      DateTime.TryParse(selfStr, out DateTime value) ? value : defaultValue;
}

}
