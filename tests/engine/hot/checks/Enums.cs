using System;

static class Enums {
  enum Mood : sbyte { Sad = -1, Calm, Glad = 5, Wild = 2 }
  [Flags] enum Sides { None = 0, Left = 1, Right = 2, Both = 3, Top = 8 }
  enum Huge : ulong { Small = 1, Most = ulong.MaxValue }

  public static void Texts() {
    Enum[] values = { Mood.Sad, (Mood)7, (Mood)(-3), Sides.None, Sides.Both | Sides.Top, (Sides)5, Huge.Most };
    Check.Items("Sad, 7, -3, None, Both, Top, 5, Most", values);
    Check.Items("-1, 7, -3, 0, 11, 5, 18446744073709551615", Array.ConvertAll(values, value => value.ToString("D")));
    Check.Items("FF, 07, FD, 00000000, 0000000B, 00000005, FFFFFFFFFFFFFFFF",
                Array.ConvertAll(values, value => value.ToString("x")));
    Check.Equal("Wild, Glad", ((Mood)7).ToString("F"));
    Check.Equal("Ordinal  5", $"{StringComparison.Ordinal} {Mood.Glad,2:D}");
    Check.Throws<FormatException>(() => Mood.Sad.ToString("N"));
  }

  public static void MembersStandInTheOrderOfTheirBits() {
    Check.Items("Calm, Wild, Glad, Sad", Enum.GetNames(typeof(Mood)));
    Check.Items("Calm, Wild, Glad, Sad", (Mood[])Enum.GetValues(typeof(Mood)));
    Check.Equal("Glad", Enum.GetName(typeof(Mood), 5));
    Check.Equal(null, Enum.GetName(typeof(Mood), 4));
    Check.True(Enum.IsDefined(typeof(Sides), 8) && Enum.IsDefined(typeof(Sides), "Top"));
    Check.True(!Enum.IsDefined(typeof(Sides), 9) && !Enum.IsDefined(typeof(Sides), "top"));
    Check.Throws<ArgumentException>(() => Enum.IsDefined(typeof(Sides), 8L));
    Check.Throws<ArgumentException>(() => Enum.GetValues(typeof(int)));
  }

  public static void Parsing() {
    Check.Equal(Sides.Left | Sides.Top, Enum.Parse(typeof(Sides), " Top ,Left"));
    Check.Equal(Mood.Sad, Enum.Parse(typeof(Mood), "sAD", true));
    Check.Equal((Mood)(-100), Enum.Parse(typeof(Mood), "-100"));
    Check.Equal(Huge.Most, Enum.Parse(typeof(Huge), "18446744073709551615"));
    foreach (string bad in new[] { null, "", "sad", "Sad,", "200", "1x" })
      Check.True(!Enum.TryParse(bad, out Mood mood) && mood == Mood.Calm);
    Check.Throws<OverflowException>(() => Enum.Parse(typeof(Mood), "200"));
    Check.Equal("Requested value 'Mad' was not found.",
                Check.Throws<ArgumentException>(() => Enum.Parse(typeof(Mood), "Mad")).Message);
  }

  public static void ComparingAndConverting() {
    Check.True(Mood.Sad.CompareTo(Mood.Calm) < 0 && Huge.Most.CompareTo(Huge.Small) > 0);
    Check.True(Sides.Both.HasFlag(Sides.Left) && !Sides.Left.HasFlag(Sides.Both));
    Check.True(Sides.Left.Equals(Sides.Left) && !Sides.Left.Equals(1));
    Check.Throws<ArgumentException>(() => Sides.Left.HasFlag(Mood.Calm));
    Check.Equal(-1, Convert.ToInt32(Mood.Sad));
    Check.Equal(Mood.Glad, Enum.ToObject(typeof(Mood), 5L));
    Check.Equal(typeof(sbyte), Enum.GetUnderlyingType(typeof(Mood)));
  }
}
