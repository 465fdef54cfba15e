using System;
using System.Collections.Generic;

// Counting by texts and by scattered numbers.
static class Dictionaries {
  static void Main() {
    var words = new string[5000];
    for (int i = 0; i < words.Length; i++) words[i] = "word" + i;

    var byWord = new Dictionary<string, int>();
    var byNumber = new Dictionary<int, int>();
    long seed = 1;
    for (int i = 0; i < 1500000; i++) {
      seed = seed * 16807 % 2147483647;
      string word = words[seed % 5000];
      int count;
      byWord.TryGetValue(word, out count);
      byWord[word] = count + 1;

      int number = (int)(seed % 20011) * 977;
      if (byNumber.ContainsKey(number)) byNumber.Remove(number);
      else byNumber[number] = i;
    }
    long total = 0;
    foreach (var pair in byWord) total += pair.Value * pair.Key.Length;
    foreach (var pair in byNumber) total += pair.Value;
    Console.WriteLine(total);
  }
}
