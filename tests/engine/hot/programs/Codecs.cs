using System;
using System.Collections.Generic;
using System.Text;

// Base64, CRC-32 and SHA-256 of some messages.
static class Codecs {
  static uint Crc32(byte[] data) {
    uint crc = uint.MaxValue;
    foreach (byte b in data) {
      crc ^= b;
      for (int bit = 0; bit < 8; bit++) crc = (crc & 1) != 0 ? crc >> 1 ^ 0xEDB88320 : crc >> 1;
    }
    return ~crc;
  }

  static uint Fraction(double x) => (uint)((x - Math.Floor(x)) * 4294967296.0);
  static uint Rotate(uint x, int n) => x >> n | x << 32 - n;

  static byte[] Reversed(byte[] bytes) {
    Array.Reverse(bytes);
    return bytes;
  }

  static string Sha256(byte[] data) {
    var primes = new List<int>();
    for (int n = 2; primes.Count < 64; n++) {
      if (primes.TrueForAll(p => n % p != 0)) primes.Add(n);
    }
    uint[] k = primes.ConvertAll(p => Fraction(Math.Pow(p, 1.0 / 3))).ToArray();
    uint[] hash = primes.GetRange(0, 8).ConvertAll(p => Fraction(Math.Sqrt(p))).ToArray();

    var padded = new List<byte>(data) {0x80};
    while (padded.Count % 64 != 56) padded.Add(0);
    padded.AddRange(Reversed(BitConverter.GetBytes(data.Length * 8L)));

    var w = new uint[64];
    for (int block = 0; block < padded.Count; block += 64) {
      for (int i = 0; i < 16; i++) w[i] =
          BitConverter.ToUInt32(Reversed(padded.GetRange(block + 4 * i, 4).ToArray()), 0);
      for (int i = 16; i < 64; i++) {
        uint a = w[i - 15], b = w[i - 2];
        w[i] =
            w[i - 16] + (Rotate(a, 7) ^ Rotate(a, 18) ^ a >> 3) + w[i - 7] + (Rotate(b, 17) ^ Rotate(b, 19) ^ b >> 10);
      }
      var v = (uint[])hash.Clone();
      for (int i = 0; i < 64; i++) {
        uint a = v[0], e = v[4];
        uint first = v[7] + (Rotate(e, 6) ^ Rotate(e, 11) ^ Rotate(e, 25)) + (e & v[5] ^ ~e & v[6]) + k[i] + w[i];
        uint second = (Rotate(a, 2) ^ Rotate(a, 13) ^ Rotate(a, 22)) + (a & v[1] ^ a & v[2] ^ v[1] & v[2]);
        Array.Copy(v, 0, v, 1, 7);
        v[4] += first;
        v[0] = first + second;
      }
      for (int i = 0; i < 8; i++) hash[i] += v[i];
    }
    return string.Concat(Array.ConvertAll(hash, word => word.ToString("x8")));
  }

  static void Main() {
    foreach (string message in new[] {"", "f", "fo", "abc", "123456789", "Grüße, 世界 😀", new string('~', 130)}) {
      byte[] bytes = Encoding.UTF8.GetBytes(message);
      string base64 = Convert.ToBase64String(bytes, Base64FormattingOptions.InsertLineBreaks);
      Console.WriteLine(base64.Replace("\r\n", Environment.NewLine));
      foreach (char c in Encoding.UTF8.GetString(Convert.FromBase64String(base64))) Console.Write(c);
      Console.WriteLine($" {Crc32(bytes):X8} {Convert.ToString(Crc32(bytes), 2).PadLeft(32, '0')} {Sha256(bytes)}");
    }
  }
}
