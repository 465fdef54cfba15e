using System.Globalization;
using System.Text;

namespace System.Net {
  public static class WebUtility {
    const string Markup = "\"&<>";
    const int LongestEntity = 10, FirstLatin = 160;

    // Those of the markup, of the upper half of Latin-1 in its order, and of the usual punctuation.
    static readonly string[] Names = (
        "quot amp lt gt nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn " +
        "sup2 sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc " +
        "Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute " +
        "Ocirc Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml " +
        "aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde ograve oacute ocirc otilde " +
        "ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml " +
        "apos ndash mdash lsquo rsquo ldquo rdquo bull hellip euro trade").Split(' ');
    static readonly string Named = Markup + UpperLatin() + "'–—‘’“”•…€™";

    public static string UrlEncode(string value) =>
        value == null ? null : Uri.Escape(value, "-_.!*() ").Replace(' ', '+');
    public static string UrlDecode(string encodedValue) =>
        encodedValue == null ? null : Uri.UnescapeDataString(encodedValue.Replace('+', ' '));

    public static string HtmlEncode(string value) {
      if (value == null) return null;
      var text = new StringBuilder();
      for (int at = 0; at < value.Length; at++) {
        char c = value[at];
        if (Markup.IndexOf(c) >= 0) text.Append($"&{Names[Markup.IndexOf(c)]};");
        else if (c == '\'' || (c >= FirstLatin && c <= byte.MaxValue)) text.Append($"&#{(int)c};");
        else if (char.IsSurrogatePair(value, at)) text.Append($"&#{char.ConvertToUtf32(value, at++)};");
        else text.Append(c);
      }
      return text.ToString();
    }

    /// An entity that is not known stays as it is.
    public static string HtmlDecode(string value) {
      if (value == null) return null;
      var text = new StringBuilder();
      for (int at = 0; at < value.Length; at++) {
        int end = value[at] == '&' ? value.IndexOf(';', at, Math.Min(LongestEntity, value.Length - at)) : -1;
        string meaning = end < 0 ? null : MeaningOf(value.Substring(at + 1, end - at - 1));
        text.Append(meaning ?? value[at].ToString());
        if (meaning != null) at = end;
      }
      return text.ToString();
    }

    static string MeaningOf(string entity) {
      int index = Array.IndexOf(Names, entity);
      if (index >= 0) return Named[index].ToString();
      if (entity.Length < 2 || entity[0] != '#') return null;
      bool isHex = char.ToLower(entity[1]) == 'x';
      NumberStyles style = isHex ? NumberStyles.AllowHexSpecifier : NumberStyles.None;
      if (!uint.TryParse(entity.Substring(isHex ? 2 : 1), style, null, out uint code)) return null;
      return code < 0xD800 || (code > 0xDFFF && code <= 0x10FFFF) ? char.ConvertFromUtf32((int)code) : null;
    }

    static string UpperLatin() {
      var text = new StringBuilder();
      for (int code = FirstLatin; code <= byte.MaxValue; code++) text.Append((char)code);
      return text.ToString();
    }
  }
}
