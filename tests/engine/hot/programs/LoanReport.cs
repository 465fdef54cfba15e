using System;
using System.Text;

// Plans for paying back loans, in decimals and in columns.
static class LoanReport {
  const decimal Fee = 12.50m;
  const string Row = "{0,3} |{1,14:N2} |{2,12:#,##0.00} |{3,6:0.0%} | {4}\n";

  static decimal Cents(decimal amount) => Math.Round(amount, 2, MidpointRounding.AwayFromZero);

  static string Plan(string name, decimal debt, decimal yearly, int months) {
    decimal rate = yearly / 12, growth = 1;
    for (int i = 0; i < months; i++) growth *= 1 + rate;
    decimal payment = Cents(debt * rate * growth / (growth - 1)), left = debt, cost = Fee;

    var report = new StringBuilder();
    report.AppendLine($"== {name.ToUpper()}: {debt:N0} at {yearly:P2} ".PadRight(60, '='));
    for (int month = 1; month <= months; month++) {
      decimal interest = Cents(left * rate);
      left -= Math.Min(left, month == months ? left : payment - interest);
      cost += interest;
      report.AppendFormat(Row, month.ToString("D2"), left, interest, left / debt,
                          new string('#', (int)(left / debt * 16)));
    }
    return report.Append("monthly ").Append(payment).Append(", cost ").Append(cost).AppendFormat(", growth {0:F20}",
                                                                                                 growth)
        .ToString();
  }

  static void Main() {
    foreach (string line in "bicycle, 899.99, 0.079, 6\nhouse, 1250000, 0.0325, 14".Split('\n')) {
      string[] fields = line.Split(new[] {", "}, StringSplitOptions.None);
      Console.WriteLine(Plan(fields[0], decimal.Parse(fields[1]), Convert.ToDecimal(fields[2]), int.Parse(fields[3])));
    }
  }
}
