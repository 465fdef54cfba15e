using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Text;

// Reads JSON and prints it again, indented, with its keys in order and in plain ASCII.
class JsonPrinter {
  const string Escaped = "\"\\\b\f\n\r\t", Letters = "\"\\bfnrt";

  readonly TextReader input;

  JsonPrinter(string text) { input = new StringReader(text); }

  bool Takes(char c) {
    while (char.IsWhiteSpace((char)input.Peek())) input.Read();
    return input.Peek() == c && input.Read() == c;
  }

  void Needs(char c) {
    if (!Takes(c)) throw new FormatException("Expected " + c);
  }

  string ReadString() {
    var text = new StringBuilder();
    for (int c; (c = input.Read()) != '"';) {
      if (c < 0) throw new FormatException("Open string");
      if (c != '\\') {
        text.Append((char)c);
      } else if ((c = input.Read()) == 'u') {
        var digits = new char[4];
        input.ReadBlock(digits, 0, 4);
        text.Append(Convert.ToChar(Convert.ToInt32(new string(digits), 16)));
      } else {
        text.Append(c == '/' ? '/' : Escaped[Letters.IndexOf((char)c)]);
      }
    }
    return text.ToString();
  }

  object ReadValue() {
    if (Takes('"')) return ReadString();
    if (Takes('[')) {
      var list = new List<object>();
      while (!Takes(']')) {
        if (list.Count > 0) Needs(',');
        list.Add(ReadValue());
      }
      return list;
    }
    if (Takes('{')) {
      var map = new Dictionary<string, object>();
      while (!Takes('}')) {
        if (map.Count > 0) Needs(',');
        Needs('"');
        string key = ReadString();
        Needs(':');
        map[key] = ReadValue();
      }
      return map;
    }
    string word = "";
    while (input.Peek() >= 0 && !",]} \n".Contains((char)input.Peek())) word += (char)input.Read();
    if (word == "null") return null;
    if (bool.TryParse(word, out bool flag)) return flag;
    if (long.TryParse(word, out long whole)) return whole;
    return double.Parse(word, CultureInfo.InvariantCulture);
  }

  static void Write(StringBuilder output, object value, int depth) {
    string inner = "\n" + new string(' ', 2 * depth + 2);
    if (value is string text) {
      output.Append('"');
      foreach (char c in text) {
        if (Escaped.IndexOf(c) >= 0) output.Append('\\').Append(Letters[Escaped.IndexOf(c)]);
        else if (char.IsControl(c) || c > 127) output.AppendFormat("\\u{0:x4}", (int)c);
        else output.Append(c);
      }
      output.Append('"');
    } else if (value is List<object> list) {
      output.Append('[');
      foreach (object item in list) {
        Write(output.Append(inner), item, depth + 1);
        output.Append(',');
      }
      Close(output, depth, ']');
    } else if (value is Dictionary<string, object> map) {
      var keys = new List<string>(map.Keys);
      keys.Sort(string.CompareOrdinal);
      output.Append('{');
      foreach (string key in keys) {
        Write(output.Append(inner), key, depth);
        Write(output.Append(": "), map[key], depth + 1);
        output.Append(',');
      }
      Close(output, depth, '}');
    } else {
      output.Append((value is double real ? real.ToString("R") : value?.ToString() ?? "null").ToLowerInvariant());
    }
  }

  static void Close(StringBuilder output, int depth, char bracket) {
    if (output[output.Length - 1] == ',') {
      output.Length--;
      output.AppendLine().Append(' ', 2 * depth);
    }
    output.Append(bracket);
  }

  static void Main() {
    string[] documents = {
      @"{""name"": ""Zo\u00eb \""Z\"" 😀\n\u0001"", ""Scores"": [1, -2.5, 1.5e-7, 0.30000000000000004, 9007199254740993],
         ""bag"": {""open"": true, ""items"": [], ""owner"": null, ""a\/b"": {}}}",
      "[1 2]", "[1.2.3]", "\"open",
    };
    foreach (string document in documents) {
      try {
        var output = new StringBuilder();
        Write(output, new JsonPrinter(document).ReadValue(), 0);
        Console.WriteLine(output);
      } catch (FormatException) {
        Console.WriteLine("no JSON: {0}", document);
      }
    }
  }
}
