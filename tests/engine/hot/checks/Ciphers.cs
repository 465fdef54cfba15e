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
      Check.Throws<CryptographicException>(() => aes.Mode = CipherMode.ECB);
    }
  }
}
