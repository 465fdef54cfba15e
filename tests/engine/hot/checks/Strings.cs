using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Text;

static class Strings {
  static string Bars(string[] parts) => parts.Length + ":" + string.Join("|", parts);
  static string Hex(byte[] bytes) => BitConverter.ToString(bytes);

  public static void AreCutAndPutTogether() {
    Check.Equal("xxx|abc|b|", new string('x', 3) + "|" + new string("abc".ToCharArray()) + "|" +
                                  new string(new[] {'a', 'b', 'c'}, 1, 1) + "|" + new string((char[])null));
    Check.Equal("a-2147483648c-9223372036854775808True1.5Monday",
                "a" + int.MinValue + 'c' + long.MinValue + null + true + 1.5 + DayOfWork.Monday);
    Check.Equal("1,,x,2.5", string.Join(",", 1, null, 'x', 2.5));
    Check.Equal("1;2", string.Join(';', new List<int> {1, 2}));
    Check.Equal("b-c", string.Join("-", new[] {"a", "b", "c"}, 1, 2));
    Check.Equal("ell||hi!ello|he|hlo", string.Join("|", "hello".Substring(1, 3), "hello".Substring(5),
                                                   "hello".Insert(1, "i!"), "hello".Remove(2), "hello".Remove(1, 2)));
    Check.Equal("007|7  |long", "7".PadLeft(3, '0') + "|" + "7".PadRight(3) + "|" + "long".PadLeft(2));
    Check.Items("a b, a--, --a, ",
                new[] {"\t a b\u00A0\n".Trim(), "--a--".TrimStart('-'), "--a-+".TrimEnd('+', '-'), "   ".TrimEnd()});
    Check.Equal("ba|bcbc|x.x|a_b", "aaa".Replace("aa", "b") + "|" + "abcabc".Replace("a", null) + "|" +
                                       "Ab.aB".Replace("ab", "x", StringComparison.OrdinalIgnoreCase) + "|" +
                                       "a b".Replace(' ', '_'));
    Check.Equal("ÄÖß ЯZ äz", "äöß яz".ToUpper() + " ÄZ".ToLowerInvariant());
    Check.Equal("War And UNO, It's", CultureInfo.InvariantCulture.TextInfo.ToTitleCase("wAr and UNO, it's"));
    Check.True(ReferenceEquals("hello", string.Intern("HELLO".ToLower())));
  }

  enum DayOfWork { Monday }

  public static void CopyAtEveryLength() {
    const string all = "abcdefghijklmnopqrstuvwxyz0123456789";
    for (int i = 0; i < all.Length; i++) {
      string joined = all.Substring(0, i) + all.Substring(i);
      Check.Equal(all, joined);
      Check.Equal(all.GetHashCode(), joined.GetHashCode());
      Check.Equal(i, all.IndexOf(all[i]));
      Check.Equal(-1, all.IndexOf(all[i], 0, i));
      Check.Equal(i, all.IndexOf(all.Substring(i)));
    }
  }

  public static void Split() {
    const StringSplitOptions dropping = StringSplitOptions.RemoveEmptyEntries;
    Check.Equal("4:a||b|", Bars("a,,b,".Split(',')));
    Check.Equal("1:", Bars("".Split(',')));
    Check.Equal("0:", Bars("".Split(',', dropping)));
    Check.Equal("3:a|b|c", Bars("a b\tc".Split()));
    Check.Equal("2:a|b", Bars(";a,;b,".Split(new[] {',', ';'}, dropping)));
    Check.Equal("2:k|v=w", Bars("k=v=w".Split(new[] {'='}, 2)));
    Check.Equal("2:a|b,,c", Bars(",a,,b,,c".Split(new[] {','}, 2, dropping)));
    Check.Equal("3:a|b|c", Bars("a\r\nb\nc".Split(new[] {"\r\n", "\n"}, StringSplitOptions.None)));
    Check.Equal("2:a|:b", Bars("a:::b".Split("::")));
  }

  public static void AreSearched() {
    const string s = "abcabc";
    Check.Items("1, 4, -1, 0, 6, 3, 2",
                new[] {s.IndexOf("bc"), s.IndexOf("bc", 2), s.IndexOf("bc", 2, 3), s.IndexOf(""), s.IndexOf("", 6),
                       s.IndexOf("AB", 1, StringComparison.OrdinalIgnoreCase), s.IndexOfAny(new[] {'x', 'c'})});
    Check.Items("4, 1, 1, -1, 3, 0, -1, -1",
                new[] {s.LastIndexOf("bc"), s.LastIndexOf("bc", 4), s.LastIndexOf('b', 3), s.LastIndexOf('a', 2, 2),
                       s.LastIndexOf('a'), s.LastIndexOf("abcabc"), "".LastIndexOf('a'), "".LastIndexOf("a")});
    Check.True(s.StartsWith("") && s.StartsWith('a') && s.EndsWith("BC", StringComparison.OrdinalIgnoreCase));
    Check.True(!s.EndsWith("xabcabc") && !s.StartsWith("abcabcx") && !s.Contains("cb") && s.Contains('c'));
  }

  public static void LongTextsAreFoundInLinearTime() {
    string run = new string('a', 1 << 19), text = run + run + "b" + run + run;
    Check.Equal(run.Length, text.IndexOf(run + "b"));
    Check.Equal(2 * run.Length, text.LastIndexOf("B" + run, StringComparison.OrdinalIgnoreCase));
    Check.Equal(-1, text.IndexOf(run + "c"));
    Check.Equal(2, text.Split(run + "b").Length);
    string period = string.Concat(System.Linq.Enumerable.Repeat("aab", 12));
    Check.Equal(3, ("aab" + period + "c").IndexOf(period + "c", 1));
    Check.Equal("-x-", (period + "x" + period).Replace(period, "-"));
  }

  public static void AreOrderedAsInADictionary() {
    string[] ordered = {
      null, "", "-", " z", "_z", "10", "9", "a", "A", "ä", "ab", "a'b", "a-b", "aB", "Ab", "äb", "a-c", "b", "B",
      "cote", "coté", "côte", "øl", "z", "Z",
    };
    for (int i = 0; i < ordered.Length; i++) {
      for (int j = 0; j < ordered.Length; j++) Check.Equal(i.CompareTo(j), string.Compare(ordered[i], ordered[j]));
    }
    Check.Equal(0, string.Compare("Äb", "äB", true));
    CompareInfo order = CultureInfo.InvariantCulture.CompareInfo;
    const CompareOptions loosely = CompareOptions.IgnoreCase | CompareOptions.IgnoreNonSpace;
    Check.Equal(0, order.Compare("Côté, b", "coteB", loosely | CompareOptions.IgnoreSymbols));
    Check.Equal(3, order.IndexOf("e\u0301 CAFÉ", "cafe", loosely));
    Check.Equal(0, order.Compare("x May 5", 2, 3, "MAYBE", 0, 3, CompareOptions.IgnoreCase));
    Check.Equal('B' - 'a', string.CompareOrdinal("B", "a"));
    Check.True(string.Compare("_", "a", StringComparison.OrdinalIgnoreCase) > 0);
    Check.True(new HashSet<string>(StringComparer.OrdinalIgnoreCase) {"Äb"}.Contains("äB"));
  }

  public static void RefuseWhatIsOutOfRange() {
    Action[] wrong = {
      () => "abc".Substring(4), () => "abc".Substring(-1), () => "abc".Substring(1, int.MaxValue),
      () => "abc".Substring(int.MinValue), () => "abc".Remove(3), () => "abc".Insert(4, ""), () => "abc".PadLeft(-1),
      () => "abc".IndexOf('a', 4), () => "abc".LastIndexOf('a', int.MaxValue), () => "abc".ToCharArray(2, 2),
      () => "abc".CopyTo(0, new char[2], 0, 3), () => new string(new char[2], 1, 2), () => new string('x', -1),
      () => string.Join("", new string[1], 1, 1), () => new StringBuilder("abc").Remove(2, 2),
      () => new StringBuilder("abc").Insert(4, "x"), () => new StringBuilder("abc").ToString(2, 2),
      () => new StringBuilder().Append("abc", 2, 2), () => Encoding.UTF8.GetString(new byte[2], 1, 2),
    };
    foreach (Action action in wrong) Check.Throws<ArgumentOutOfRangeException>(action);
    Check.Equal("length", Check.Throws<ArgumentOutOfRangeException>(() => "abc".Substring(1, 3)).ParamName);
    Check.Throws<ArgumentNullException>(() => "abc".Contains(null));
    Check.Throws<ArgumentException>(() => "abc".Replace("", "x"));
    Check.Throws<IndexOutOfRangeException>(() => new StringBuilder("abc")[3].ToString());

    string large = new string('x', 70000);
    Check.Throws<OutOfMemoryException>(() => large.Replace("x", large));
    Check.Throws<OutOfMemoryException>(() => string.Join(large, new string[70000]));
    Check.Throws<OutOfMemoryException>(() => new StringBuilder("x").Append('x', int.MaxValue));
  }

  sealed class Shouting : IFormatProvider, ICustomFormatter {
    public object GetFormat(Type type) => type == typeof(ICustomFormatter) ? this : null;
    public string Format(string format, object arg, IFormatProvider provider) => (arg as string)?.ToUpper() + format;
  }

  public static void AreFormatted() {
    Check.Equal("[   ab|1.50 |{FF}|]", string.Format("[{0,5}|{1,-5:F2}|{{{2:X}}}|{3}]", "ab", 1.5, 255, null));
    Check.Equal("a1x{2.5}a", string.Format("{0}{1}{2}{3}{{{4}}}{0}", "a", 1L, 'x', null, 2.5));
    Check.Equal("0A|  -7|0.3|1.5  |Monday| True",
                $"{(byte)10:X2}|{-7L,4}|{0.3f}|{1.5m,-5}|{DayOfWork.Monday}|{true,5}");
    Check.Equal("[" + new string(' ', 599) + "1]2", $"[{1,600}]{2}");
    Check.Equal("A! b", string.Format(new Shouting(), "{0:!} b", "a"));
    FormattableString late = $"{1,2}/{2.5:0.00}";
    Check.Equal("{0,2}/{1:0.00}= 1/2.50", late.Format + "=" + FormattableString.Invariant(late));
    foreach (string format in new[] {"{", "}", "{0", "{1}", "{x}", "{0,}", "{0:x", "{-1}", "{0,99999999999}"}) {
      Check.Throws<FormatException>(() => string.Format(format, 1));
    }
  }

  public static void AreBuilt() {
    var text =
        new StringBuilder(0).Append('a').Append(-12).Append(true).Append('.', 2).Append((string)null).Append(0.5f);
    Check.Equal("a-12True..0.5", text.ToString());
    text.Remove(1, 3).Insert(0, 7).Replace("True", "_").Replace('.', '!', 0, 4)[1] = 'A';
    Check.Equal("7A_!.0.5", text.ToString());
    text.Length = 2;
    text.Length = 3;
    Check.Equal("7A\07A\0", text.Append(text).ToString());
    Check.Equal("1+2\n", text.Clear().AppendJoin('+', new[] {1, 2}).AppendLine().ToString());
  }

  static string Kinds(char c) =>
      (char.IsLetter(c) ? "L" : "") + (char.IsUpper(c) ? "u" : "") + (char.IsLower(c) ? "l" : "") +
      (char.IsDigit(c) ? "D" : "") + (char.IsNumber(c) ? "N" : "") + (char.IsPunctuation(c) ? "P" : "") +
      (char.IsSymbol(c) ? "S" : "") + (char.IsWhiteSpace(c) ? "W" : "") + (char.IsControl(c) ? "C" : "");

  public static void CharactersAreClassified() {
    Check.Items("Lu, Ll, DN, P, P, S, S, W, WC, Ll, Lu, L, DN, N, S, W, P",
                Array.ConvertAll("Az7_@`+ \néЖ中٣½€\u3000。".ToCharArray(), Kinds));
    Check.Items("7, 3, 0.5, -1", Array.ConvertAll("7٣½x".ToCharArray(), char.GetNumericValue));
    Check.Items("0, 2, 4", StringInfo.ParseCombiningCharacters("e\u0301\uD83D\uDE00x"));
    Check.Equal("\uD83D\uDE00", char.ConvertFromUtf32(0x1F600));
    Check.Equal(0x1F600, char.ConvertToUtf32("\uD83D\uDE00", 0));
  }

  public static void AreNormalized() {
    Check.Equal("e\u0301 d\u0323\u0307 \u1112\u1161\u11AB",
                "\u00E9 \u1E0B\u0323 \uD55C".Normalize(NormalizationForm.FormD));
    Check.Equal("\u00C5 \u1E0D\u0307 \uD55C \uFB01", "\u212B d\u0307\u0323 \u1112\u1161\u11AB \uFB01".Normalize());
    Check.Equal("fi2\u1E69", "\uFB01\u00B2\u1E9B\u0323".Normalize(NormalizationForm.FormKC));
  }

  public static void AreEncoded() {
    const string text = "aé€\uD83D\uDE00";
    var cases = new Dictionary<Encoding, string> {
      [Encoding.UTF8] = "61-C3-A9-E2-82-AC-F0-9F-98-80",
      [Encoding.Unicode] = "61-00-E9-00-AC-20-3D-D8-00-DE",
      [Encoding.BigEndianUnicode] = "00-61-00-E9-20-AC-D8-3D-DE-00",
      [Encoding.UTF32] = "61-00-00-00-E9-00-00-00-AC-20-00-00-00-F6-01-00",
    };
    foreach (var pair in cases) {
      Check.Equal(pair.Value, Hex(pair.Key.GetBytes(text)));
      Check.Equal(text, pair.Key.GetString(pair.Key.GetBytes(text)));
    }
    Check.Equal("61-3F-3F", Hex(Encoding.ASCII.GetBytes("aé€")));
    Check.Equal("61-E9-3F", Hex(Encoding.GetEncoding("ISO-8859-1").GetBytes("aé€")));
    Check.Equal("EF-BB-BF|EF-BF-BD", Hex(Encoding.UTF8.GetPreamble()) + "|" + Hex(Encoding.UTF8.GetBytes("\uD83D")));
    Check.Equal("\uFFFDa\uFFFD\uFFFD\uFFFD", Encoding.UTF8.GetString(new byte[] {0xE2, 0x82, 0x61, 0xC0, 0x80, 0xF0}));
    Check.Throws<DecoderFallbackException>(() => new UTF8Encoding(false, true).GetString(new byte[] {0xFF}));
  }

  public static void TheConsoleCanBeRedirected() {
    TextWriter usual = Console.Out;
    var written = new StringWriter();
    Console.SetOut(written);
    Console.SetIn(new StringReader("one\r\n\ntwo"));
    Console.Write((char)Console.Read());
    for (string line; (line = Console.ReadLine()) != null;) Console.Write("<{0}>", line);
    Console.WriteLine(2.50m);
    Console.WriteLine("{0}");
    Console.SetOut(usual);
    Check.Equal("o<ne><><two>2.50\n{0}\n", written.ToString());
  }

  class Shifted : Encoding {
    public override int GetByteCount(char[] chars, int index, int count) => count;
    public override int GetBytes(char[] chars, int index, int count, byte[] bytes, int start) {
      for (int i = 0; i < count; i++) bytes[start + i] = (byte)(chars[index + i] + 1);
      return count;
    }
    public override int GetCharCount(byte[] bytes, int index, int count) => count;
    public override int GetChars(byte[] bytes, int index, int count, char[] chars, int start) {
      for (int i = 0; i < count; i++) chars[start + i] = (char)(bytes[index + i] - 1);
      return count;
    }
    public override int GetMaxByteCount(int count) => count;
    public override int GetMaxCharCount(int count) => count;
  }

  public static void ProgramsBringTheirOwnEncodings() {
    Encoding shifted = new Shifted();
    Check.Equal("BCD", Encoding.ASCII.GetString(shifted.GetBytes("ABC")));
    Check.Equal("ABC", new StreamReader(new MemoryStream(Encoding.ASCII.GetBytes("BCD")), shifted, false).ReadToEnd());
    Check.True(!shifted.Equals(new Shifted()) && Encoding.UTF8.Equals(new UTF8Encoding(true)));
  }
}
