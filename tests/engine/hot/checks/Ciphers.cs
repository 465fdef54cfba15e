using System;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using System.Text;

static class Ciphers {
  static string Hex(byte[] bytes) => BitConverter.ToString(bytes).Replace("-", "").ToLower();
  static byte[] Bytes(string hex) =>
      Enumerable.Range(0, hex.Length / 2).Select(i => Convert.ToByte(hex.Substring(2 * i, 2), 16)).ToArray();

  /// The examples of RFC 4231 and RFC 2202.
  public static void KeyedDigests() {
    byte[] text = Encoding.ASCII.GetBytes("what do ya want for nothing?"), key = Encoding.ASCII.GetBytes("Jefe");
    Check.Equal("effcdf6ae5eb2fa2d27416d5f184df9c259a7c79", Hex(new HMACSHA1(key).ComputeHash(text)));
    Check.Equal(
        "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843", Hex(new HMACSHA256(key).ComputeHash(text)));
    byte[] longKey = Enumerable.Repeat((byte)0xAA, 131).ToArray();
    text = Encoding.ASCII.GetBytes("Test Using Larger Than Block-Size Key - Hash Key First");
    Check.Equal("60e431591ee0b67f0d8a26aacbf5b77f8e0bc6213728c5140546040f0ee37f54",
                Hex(new HMACSHA256(longKey).ComputeHash(text)));
  }

  /// `hashlib.pbkdf2_hmac("sha1", b"password", b"saltsalt", 3, 25)` in Python.
  public static void KeysOfPasswords() {
    var derived = new Rfc2898DeriveBytes("password", Encoding.ASCII.GetBytes("saltsalt"), 3);
    Check.Equal(
        "fdaf4ad8ab275402c038ac7db8827aacc852cc799b9fb50d26", Hex(derived.GetBytes(10)) + Hex(derived.GetBytes(15)));
  }

  /// The key, the vector and the first block are those of an example in NIST SP 800-38A.
  public static void AesThroughStreams() {
    using (Aes aes = Aes.Create()) {
      aes.Key = Bytes("2b7e151628aed2a6abf7158809cf4f3c");
      aes.IV = Bytes("000102030405060708090a0b0c0d0e0f");
      byte[] plain = Bytes("6bc1bee22e409f96e93d7e117393172aff");
      var secret = new MemoryStream();
      using (var stream = new CryptoStream(secret, aes.CreateEncryptor(), CryptoStreamMode.Write)) {
        foreach (byte each in plain) stream.WriteByte(each);
      }
      byte[] bytes = secret.ToArray();
      Check.Equal(32, bytes.Length);
      Check.Equal("7649abac8119b246cee98e9b12e9197d", Hex(bytes).Substring(0, 32));
      var back = new MemoryStream();
      new CryptoStream(new MemoryStream(bytes), aes.CreateDecryptor(), CryptoStreamMode.Read).CopyTo(back);
      Check.Equal(Hex(plain), Hex(back.ToArray()));
      aes.GenerateKey();
      Check.Throws<CryptographicException>(() => aes.CreateDecryptor().TransformFinalBlock(bytes, 0, 31));
      Check.Throws<CryptographicException>(() => aes.Key = new byte[5]);
      Check.Throws<CryptographicException>(() => aes.Mode = CipherMode.CTS);
    }
  }

  /// The first three are from NIST SP 800-38A; OpenSSL gives the same for the others.
  public static void AesModesAndPaddings() {
    byte[] block = Bytes("6bc1bee22e409f96e93d7e117393172a"), more = block.Concat(new byte[] {7, 8}).ToArray();
    var cases = new[] {
      (CipherMode.ECB, PaddingMode.None, 128, block, "3ad77bb40d7a3660a89ecaf32466ef97"),
      (CipherMode.CFB, PaddingMode.None, 128, block, "3b3fd92eb72dad20333449f8e83cfb4a"),
      (CipherMode.CFB, PaddingMode.None, 8, block, "3b79424c9c0dd436bace9e0ed4586a4f"),
      (CipherMode.ECB, PaddingMode.Zeros, 128, more,
       "3ad77bb40d7a3660a89ecaf32466ef97877b9558f1d51f28caddb2db4ae9a8ed"),
      (CipherMode.CBC, PaddingMode.ANSIX923, 128, more,
       "7649abac8119b246cee98e9b12e9197d3e9c9b9b5f3e3a81832ad8a9903e3751"),
    };
    foreach (var each in cases) {
      var aes = new RijndaelManaged {
        Mode = each.Item1, Padding = each.Item2, FeedbackSize = each.Item3,
        Key = Bytes("2b7e151628aed2a6abf7158809cf4f3c"), IV = Bytes("000102030405060708090a0b0c0d0e0f"),
      };
      byte[] secret = aes.CreateEncryptor().TransformFinalBlock(each.Item4, 0, each.Item4.Length);
      Check.Equal(each.Item5, Hex(secret));
      byte[] plain = aes.CreateDecryptor().TransformFinalBlock(secret, 0, secret.Length);
      Check.True(plain.Take(each.Item4.Length).SequenceEqual(each.Item4));
    }
    using (var counter = new AesManaged {Mode = CipherMode.ECB, Key = new byte[16]}.CreateEncryptor())
      Check.Equal(16, counter.TransformBlock(block, 0, 16, new byte[16], 0));
  }

  /// As the passwords of old archives work: each byte is mixed with the last.
  class Chained : SymmetricAlgorithm {
    class Transform : ICryptoTransform {
      public byte Last;
      public bool Encrypts;
      public int InputBlockSize => 1;
      public int OutputBlockSize => 1;
      public bool CanTransformMultipleBlocks => true;
      public bool CanReuseTransform => false;
      public void Dispose() {}
      public byte[] TransformFinalBlock(byte[] input, int offset, int count) {
        var output = new byte[count];
        TransformBlock(input, offset, count, output, 0);
        return output;
      }
      public int TransformBlock(byte[] input, int offset, int count, byte[] output, int start) {
        for (int i = 0; i < count; i++) {
          output[start + i] = (byte)(input[offset + i] ^ Last);
          Last = Encrypts ? output[start + i] : input[offset + i];
        }
        return count;
      }
    }
    public Chained() {
      LegalKeySizesValue = new[] {new KeySizes(8, 8, 0)};
      KeySizeValue = 8;
    }
    public override void GenerateKey() => KeyValue = new byte[] {42};
    public override void GenerateIV() => IVValue = new byte[0];
    public override ICryptoTransform CreateEncryptor(byte[] key, byte[] vector) =>
        new Transform {Last = key[0], Encrypts = true};
    public override ICryptoTransform CreateDecryptor(byte[] key, byte[] vector) => new Transform {Last = key[0]};
  }
  class Sum : HashAlgorithm {
    byte _sum;
    public override void Initialize() => _sum = 0;
    protected override void HashCore(byte[] array, int start, int count) {
      for (int i = 0; i < count; i++) _sum += array[start + i];
    }
    protected override byte[] HashFinal() => new[] {_sum};
  }

  public static void ProgramsBringTheirOwn() {
    var secret = new MemoryStream();
    using (var stream = new CryptoStream(secret, new Chained().CreateEncryptor(), CryptoStreamMode.Write))
      stream.Write(new byte[] {1, 2, 3}, 0, 3);
    Check.Items("43, 41, 42", secret.ToArray());
    var plain = new CryptoStream(
        new MemoryStream(secret.ToArray()), new Chained().CreateDecryptor(), CryptoStreamMode.Read);
    Check.Items("1, 2, 3", new BinaryReader(plain).ReadBytes(9));
    Check.Items("6", new Sum().ComputeHash(new byte[] {1, 2, 3}));
  }

  public static void DigestsInPieces() {
    using (IncrementalHash hash = IncrementalHash.CreateHMAC(HashAlgorithmName.SHA1, Encoding.ASCII.GetBytes("Jefe"))) {
      hash.AppendData(Encoding.ASCII.GetBytes("what do ya want "));
      hash.AppendData(Encoding.ASCII.GetBytes("for nothing?"));
      Check.Equal("effcdf6ae5eb2fa2d27416d5f184df9c259a7c79", Hex(hash.GetHashAndReset()));
    }
    Check.Equal("ddaf35a193617aba", Hex(SHA512.Create().ComputeHash(Encoding.ASCII.GetBytes("abc"))).Substring(0, 16));
  }
}
