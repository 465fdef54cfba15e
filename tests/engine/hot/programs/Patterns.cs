using System;
using System.Linq;
using System.Text.RegularExpressions;

/// Every match of every pattern in every text, with its groups. The twin reads both tables from this file.
static class Patterns {
  const string Written = @"
\b\w+@\w+(?:\.\w+)+\b
^(\d{4})-(\d\d)-(\d\d)$
(?m)^\s*(\w+)\s*=\s*(.*?)\s*$
(?s)<(\w+)>(.*?)</\1>
(?i)\b(\w+) \1\b
(?i)STRA[S-T]E|éCOLE
[-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?
(?<=\$)\d+(?!\d|\.)
(?<![a-z])[a-z]{2,3}?\B
(?>a+)ab|(?>a|ab)c
(?x) (\d+) \s* [ ,] (\d+)  # a pair
(<)?\w+(?(1)>|;)
[]a^-]+|[^\W\d]{5}
\x41\u0042[\t\040]\.
a{,x}|b{2}|c{2,}
(?i:a)b(?#nothing)c*
(?=(\w+))\1:
(?:(a)|b)*c
\A\s*|\w$
";
  const string Texts = @"
ann@mail.example.org, bob@host and 2024-02-29
2024-02-29~
 key = some value ~x=1~~empty =~
<b>bold~<i>it</i></b> <a> a; the The theme
strase STRATE École ÉCOLE naïve
-1.5e10 +.5 7. $12 $3.50 10, 20 30 40
aaab abc ac a{,x} bbb cccc Abcc AB .]a^-] word: abbac
";

  static uint _seed = 1;

  static int Draw(int count) => (int)(((_seed = _seed * 1664525 + 1013904223) >> 16) % count);
  static string Pick(params string[] choices) => choices[Draw(choices.Length)];
  static string[] Lines(string table) => table.Trim('\n').Split('\n');

  /// What is repeated is never empty: there the two dialects differ.
  static string Invent(int depth) {
    string atom = depth == 0 || Draw(3) == 0 ? Pick("a", "b", "c", ".", "[ab]", "[^a]") :
        Pick("(", "(?:", "(?>") + Invent(depth - 1) + Pick("", "|") + Invent(depth - 1) + ")";
    return atom + Pick("", "", "+", "+?", "{2}", "{1,2}", "{1,3}?") +
           Pick("", "", "", "a*", "b?", ".*?c", "(?:ab)*", "(?:bc)??", "(?=a)", "(?!b)", "(?<=b)", "(?<!ca)", "$");
  }

  static void Show(string pattern, string[] texts) {
    Console.WriteLine(pattern);
    foreach (string text in texts) {
      Console.WriteLine(string.Join(" ", Regex.Matches(text, pattern).Cast<Match>().Select(match =>
          string.Join(",",
              match.Groups.Cast<Group>().Select(group => group.Success ? $"{group.Index}+{group.Length}" : "-")))));
    }
  }

  static void Main() {
    foreach (string pattern in Lines(Written)) {
      Show(pattern, Lines(Texts).Select(text => text.Replace('~', '\n')).ToArray());
    }
    for (int i = 0; i < 200; i++) Show(Invent(2), new[] {"abcabbcaacb", "aabbccabab", "cbacbbbaac"});
  }
}
