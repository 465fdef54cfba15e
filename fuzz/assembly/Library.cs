using System;
using System.Collections.Generic;
using System.Text;

static class Library {
  static IEnumerable<string> Words(string text) {
    try {
      foreach (string word in text.Split(' ')) yield return word.Substring(1, 2);
    } finally {
      Console.WriteLine(text.Length);
    }
  }

  static void Main() {
    var counts = new Dictionary<string, int>();
    var list = new List<string>(Words("one two three two"));
    foreach (string word in list) counts[word] = word.IndexOf('o', 1);
    var letters = new char[8];
    list[0].CopyTo(0, letters, 3, 2);
    Array.Copy(letters, 3, letters, 0, 2);
    Array.Clear(letters, 6, 2);
    Console.WriteLine(new StringBuilder(4).Append(letters, 1, 4).Insert(2, new string(letters, 0, 3)).Append(counts.Count));
  }
}
