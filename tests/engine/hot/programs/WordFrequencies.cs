using System;
using System.Collections.Generic;
using System.Linq;

class WordFrequencies {
  const string Text = @"The owl and the cat went to sea in a boat. The boat was green, and the sea was not;
    the owl sang to the cat, and the cat ate a taco. No act of an owl, said the cat, is as low as a note
    sung on a boat at sea. The owl sang on, in a tone as low as the sea.";

  static void Main() {
    List<string> words = Text.Split(" \r\n.,;".ToCharArray(), StringSplitOptions.RemoveEmptyEntries)
        .Select(w => w.ToLowerInvariant()).ToList();
    var counts = words.GroupBy(w => w).ToDictionary(g => g.Key, g => g.Count());
    Console.WriteLine($"{words.Count} words, {counts.Count} different, {words.Average(w => w.Length):F2} letters each");

    var top = counts.OrderByDescending(p => p.Value).ThenBy(p => p.Key).Take(6)
        .Select((p, i) => new { Rank = i + 1, Word = p.Key, Count = p.Value });
    foreach (var row in top) Console.WriteLine($"{row.Rank}. {row.Word,-5} {new string('#', row.Count)}");

    var anagrams = from w in counts.Keys
                   let letters = new string(w.OrderBy(c => c).ToArray())
                   group w by letters into g
                   where g.Count() > 1
                   orderby g.Key.Length descending, g.Key
                   select string.Join("/", g);
    Console.WriteLine(string.Join(" ", anagrams));

    var byLength = new SortedDictionary<int, SortedSet<string>>();
    foreach (string w in words) {
      if (!byLength.TryGetValue(w.Length, out var set)) byLength[w.Length] = set = new SortedSet<string>();
      set.Add(w);
    }
    foreach (var p in byLength) Console.WriteLine($"{p.Key}: {p.Value.Count} from {p.Value.Min} to {p.Value.Max}");

    var followers = words.Zip(words.Skip(1), (a, b) => (First: a, Second: b)).ToLookup(p => p.First, p => p.Second);
    Console.WriteLine("after 'the': " + string.Join(", ", followers["the"].Distinct()));
    Console.WriteLine("unused: " + string.Concat(
        Enumerable.Range('a', 26).Select(c => (char)c).Except(words.SelectMany(w => w))));
  }
}
