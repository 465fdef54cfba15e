using System.Collections.Generic;
using System.Globalization;

namespace System {
  /// Dates as people write them, such as "7/16/04", "Jul 16, 1pm" or "Fri Jul 16 01:00:00 2004".
  static class SpokenDate {
    static readonly char[] Blanks = { ' ', ',' }, Marks = { '/', '-', '.' };

    /// The same date in a form that the host reads, or null for another text.
    public static string ForHost(string text) {
      var parts = new List<string>();
      string time = "";
      text = text.ToUpperInvariant().Replace(" AM", "AM").Replace(" PM", "PM");
      foreach (string word in text.Split(Blanks)) {
        if (word.IndexOf(':') >= 0 || word == "GMT") time += " " + word;
        else if (word.EndsWith("AM") || word.EndsWith("PM")) time += " " + word.Insert(word.Length - 2, ":00");
        else parts.AddRange(word.Split(Marks, StringSplitOptions.RemoveEmptyEntries));
      }
      DateTimeFormatInfo names = DateTimeFormatInfo.InvariantInfo;
      int weekday = TakeName(parts, names.DayNames), month = TakeName(parts, names.MonthNames);
      if (!parts.TrueForAll(part => part.Length < 5 && char.IsDigit(part[0]) && int.TryParse(part, out _))) return null;
      if (month == 0 && parts.Count == 3) {
        int place = parts[0].Length > 2 ? 1 : 0;  // The month is the first number, unless that is the year.
        month = int.Parse(parts[place]);
        parts.RemoveAt(place);
      }
      if (month < 1 || month > 12 || parts.Count < 1 || parts.Count > 2) return null;
      string day = parts.Find(part => part.Length < 3) ?? "1";
      parts.Remove(day);
      if (parts.Count != 1) return parts.Count == 0 ? month + "/" + day + time : null;
      string year = parts[0];
      if (year.Length < 3) year = (int.Parse(year) < 30 ? "20" : "19") + year.PadLeft(2, '0');
      return (weekday == 0 ? "" : names.AbbreviatedDayNames[weekday - 1] + ", ") + day + " " +
             names.AbbreviatedMonthNames[month - 1] + " " + year + time;
    }

    /// The place of the first part that is one of the names, whole or by its first three letters; counted from 1.
    static int TakeName(List<string> parts, string[] names) {
      for (int i = 0; i < parts.Count; i++) {
        int found = Array.FindIndex(names, name => name.StartsWith(parts[i], StringComparison.OrdinalIgnoreCase) &&
                                                   (parts[i].Length == 3 || parts[i].Length == name.Length));
        if (found < 0) continue;
        parts.RemoveAt(i);
        return found + 1;
      }
      return 0;
    }
  }
}
