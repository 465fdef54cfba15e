using System;
using System.Linq;
using System.Text.RegularExpressions;

/// What the dialect has of its own; the program Patterns covers what it shares with Python's.
static class Expressions {
  public static void Matches() {
    string[,] cases = {
        {@"(?<=a\w*)\d", "a1b2 3", "1, 2"},
        {@"[a-z-[aeiou]]+", "strength", "str, ngth"},
        {@"\p{Lu}\p{Ll}+|\P{L}+", "Élan 42Ωμ", "Élan,  42, Ωμ"},
        {@"\G\d", "12a3", "1, 2"},
        {@"(?<q>['""]).*?\k<q>", "'a\"b' \"c\"", "'a\"b', \"c\""},
        {@"\((?:[^()]|(?<o>\()|(?<-o>\)))*(?(o)(?!))\)", "((a)(b)) ((c)", "((a)(b)), (c)"},
        {@"(?(\d)\d\d|[a-z])", "1a23", "a, 23"},
        {@"a(?i)b|c", "aB AB C", "aB, C"},
        {@"(a*)*b|(|x)+y", "aab xxy", "aab, xxy"},
        {@"\d*", "a12", ", 12, "},
    };
    for (int i = 0; i < cases.GetLength(0); i++) {
      Check.Items(cases[i, 2], Regex.Matches(cases[i, 1], cases[i, 0]).Cast<Match>());
    }
    Check.Items("345, 12", Regex.Matches("12345", @"\d{1,3}", RegexOptions.RightToLeft).Cast<Match>());
    Check.Equal(2, new Regex(@"^\d+$").Match("ab12cd", 2, 2).Index);
  }

  public static void Groups() {
    var regex = new Regex(@"(?<key>\w+)=(?:(\d+),?)+(x)?");
    Check.Items("0, 1, 2, key", regex.GetGroupNames());
    Match match = regex.Match(" k=1,22,333");
    Check.Items("k=1,22,333, 333, , k", match.Groups.Cast<Group>());
    Check.Items("3, 5, 8", match.Groups[1].Captures.Cast<Capture>().Select(capture => capture.Index));
    Check.True(match.Groups["key"].Success && !match.Groups[2].Success && !match.Groups["none"].Success);
    Check.Equal("", match.NextMatch().Groups[1].Value);
    Check.Equal(2, Regex.Match("ab", "(a)(?<n>b)", RegexOptions.ExplicitCapture).Groups.Count);
  }

  public static void ReplacingAndSplitting() {
    Check.Equal("<b a $ ab < > $9 ${x} $>", Regex.Replace("<ab>", "(a)(?<n>b)", "${n} $1 $$ $& $` $' $9 ${x} $"));
    Check.Equal("-a-b-", Regex.Replace("ab", "", "-"));
    Check.Equal("2 4 3", new Regex(@"\d").Replace("1 2 3", match => (int.Parse(match.Value) * 2).ToString(), 2));
    Check.Items("1, +, 2, 3, ", Regex.Split("1+2 3 ", @"(\+)| "));
    Check.Items("a, b,c", new Regex(",").Split("a,b,c", 2));
    Check.Equal(@"a\.\[b]\ \n", Regex.Escape("a.[b] \n"));
    Check.Equal("a.\tA", Regex.Unescape(@"a\.\t\x41"));
  }

  public static void BadPatternsAreRefused() {
    foreach (string pattern in @"( ) [a a** *a a{2,1} [z-a] \ \q \1 \k<x> (?<1a>b) \p{Nope} (?z) (?#".Split()) {
      Check.Throws<ArgumentException>(() => new Regex(pattern));
    }
  }

  public static void LongSearchesNeedNoStackAndCanTimeOut() {
    Check.True(Regex.IsMatch(new string('a', 200000), "^(a|b)*$"));
    Check.Throws<RegexMatchTimeoutException>(
        () => Regex.IsMatch(new string('a', 60), "(a+)+b", RegexOptions.None, TimeSpan.FromMilliseconds(20)));
  }
}
