using System;
using System.Runtime.CompilerServices;

/// Each table runs twice: with operands that the translator sees and folds, and with ones that only the machine sees.
static class Operators {
  interface ISource { T Of<T>(T value); }
  struct Seen : ISource { public T Of<T>(T value) => value; }
  struct Hidden : ISource {
    [MethodImpl(MethodImplOptions.NoInlining)] public T Of<T>(T value) => value;
  }

  public static void IntegersWrapAndShiftsAreMasked() {
    Integers(new Seen());
    Integers(new Hidden());
  }

  static void Integers<S>(S s) where S : ISource {
    Check.Equal(int.MinValue, s.Of(int.MaxValue) + 1);
    Check.Equal(int.MinValue, -s.Of(int.MinValue));
    Check.Equal(0L, s.Of(1L << 32) * s.Of(1L << 32));
    Check.Equal(-3, s.Of(-7) / 2);
    Check.Equal(-1, s.Of(-7) % 2);
    Check.Equal(1, s.Of(7) % s.Of(-2));
    Check.Equal(0x3FFFFFFFu, s.Of(uint.MaxValue) / 4);
    Check.Equal(7ul, s.Of(ulong.MaxValue) % 8);
    Check.Equal(1u, s.Of(uint.MaxValue) / 0x80000000u);
    Check.Equal(2, 1 << s.Of(33));
    Check.Equal(1L << 33, 1L << s.Of(97));
    Check.Equal(-1, s.Of(-8) >> 31);
    Check.Equal(1u, s.Of(0x80000000u) >> 31);
    Check.Equal(-3, 2 - s.Of(5));
    Check.True(s.Of(uint.MaxValue) > 1 && 1 < s.Of(ulong.MaxValue) && s.Of(-1) < 1 && 1 >= s.Of(-1L));
    Check.True(s.Of(-1) < s.Of(1u));
  }

  public static void ConversionsCutAndExtend() {
    Conversions(new Seen());
    Conversions(new Hidden());
  }

  static void Conversions<S>(S s) where S : ISource {
    Check.Equal(-56, (int)(sbyte)s.Of(200));
    Check.Equal(255, (int)(byte)s.Of((sbyte)-1));
    Check.Equal(65535, (int)(char)s.Of((sbyte)-1));
    Check.Equal(-1, (int)(short)s.Of(0x1FFFFL));
    Check.Equal(4294967295L, (long)s.Of(uint.MaxValue));
    Check.Equal(ulong.MaxValue, (ulong)s.Of(-1));
    Check.Equal(-2, (int)s.Of(-2.9));
    Check.Equal(3000000000u, (uint)s.Of(3e9));
    Check.Equal(10000000000000000000ul, (ulong)s.Of(1e19));
    Check.Equal(4294967295.0, (double)s.Of(uint.MaxValue));
    Check.Equal(18446744073709551616.0, (double)s.Of(ulong.MaxValue));
    Check.Equal(16777216f, s.Of(16777216f) + 1f);
    Check.True(s.Of(0.1f) != s.Of(0.1));
    var wide = new short[1];
    wide[s.Of(0L)] = (byte)s.Of(0x1234);
    Check.Equal(0x34, (int)wide[s.Of(0u)]);
  }

  public static void NotANumberIsInNoOrder() {
    Reals(new Seen());
    Reals(new Hidden());
  }

  static void Reals<S>(S s) where S : ISource {
    double nan = s.Of(double.NaN);
    bool less = nan < 1, atLeast = nan >= 1, same = nan == s.Of(nan);
    Check.True(!less && !atLeast && !same);
    Check.True(!(nan <= 1) && !(1 > nan) && nan != s.Of(nan));
    int turns = 0;
    for (float f = s.Of(float.NaN); !(f >= 2); f = turns) turns++;
    Check.Equal(2, turns);
    Check.Equal(double.NegativeInfinity, 1 / -s.Of(0.0));
    Check.Equal(-1.5, s.Of(-7.5) % 2);
    Check.Equal(0.375f, s.Of(3f) / 8);
  }

  public static void WhatOverflowsThrowsEvenUnused() {
    Overflows(new Seen());
    Overflows(new Hidden());
  }

  static void Overflows<S>(S s) where S : ISource {
    foreach (Action overflow in new Action[] {
                 () => { int x = checked(s.Of(int.MaxValue) + 1); },
                 () => { uint x = checked(s.Of(0u) - 1); },
                 () => { long x = checked(s.Of(1L << 32) * (1L << 31)); },
                 () => { ulong x = checked(s.Of(ulong.MaxValue) + 1); },
                 () => { int x = checked(-s.Of(int.MinValue)); },
                 () => { byte x = checked((byte)s.Of(256)); },
                 () => { uint x = checked((uint)s.Of(-1)); },
                 () => { int x = checked((int)s.Of(0x80000000u)); },
                 () => { ulong x = checked((ulong)s.Of(-1)); },
                 () => { int x = checked((int)s.Of(double.NaN)); },
                 () => { sbyte x = checked((sbyte)s.Of(128f)); },
                 () => { int x = checked(s.Of(int.MinValue) / s.Of(-1)); },
                 () => { long x = checked(s.Of(long.MinValue) % s.Of(-1L)); },
             })
      Check.Throws<OverflowException>(overflow);
    Check.Equal(uint.MaxValue, checked(s.Of(0x7FFFFFFFu) + 0x80000000u));
    Check.Equal((sbyte)-128, checked((sbyte)s.Of(-128.9)));
    Check.Throws<DivideByZeroException>(() => { int x = s.Of(1) / s.Of(0); });
  }
}
