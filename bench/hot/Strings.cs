using System;
using System.Text;

// Texts: joined, built, searched, cut and read by the character.
static class Strings {
  static void Main() {
    int total = 0;
    for (int round = 0; round < 40; round++) {
      var builder = new StringBuilder();
      for (int i = 0; i < 5000; i++) builder.Append("item" + (i + round) + ";");
      string text = builder.ToString();

      for (int start = 0, end; (end = text.IndexOf(';', start)) >= 0; start = end + 1) {
        string word = text.Substring(start, end - start).ToUpper();
        if (word != "ITEM77") total += word.Length;
      }
      for (int i = 0; i < text.Length; i++) {
        if (text[i] == '7') total++;
      }
    }
    Console.WriteLine(total);
  }
}
