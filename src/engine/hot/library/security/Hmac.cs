using System.Linq;

namespace System.Security.Cryptography {
  public abstract class KeyedHashAlgorithm : HashAlgorithm {
    byte[] _key;

    internal KeyedHashAlgorithm(Kind kind, byte[] key) : base(kind) { Key = key; }

    public virtual byte[] Key {
      get => (byte[])_key.Clone();
      set => _key = (byte[])Argument.NotNull(value, nameof(value)).Clone();
    }
  }

  /// As RFC 2104 has it.
  public abstract class HMAC : KeyedHashAlgorithm {
    const int BlockSize = 64;

    internal HMAC(Kind kind, byte[] key) : base(kind, key) {}

    internal static byte[] RandomKey() {
      var key = new byte[BlockSize];
      RandomNumberGenerator.FillRandomly(key);
      return key;
    }

    internal override byte[] Digest(byte[] bytes, int count) {
      byte[] key = Key.Length > BlockSize ? base.Digest(Key, Key.Length) : Key;
      byte[] inner = After(key, 0x36, bytes, count);
      byte[] digest = base.Digest(inner, inner.Length);
      byte[] outer = After(key, 0x5C, digest, digest.Length);
      return base.Digest(outer, outer.Length);
    }

    static byte[] After(byte[] key, byte mask, byte[] bytes, int count) {
      var all = new byte[BlockSize + count];
      for (int i = 0; i < BlockSize; i++) all[i] = (byte)(mask ^ (i < key.Length ? key[i] : 0));
      Buffer.BlockCopy(bytes, 0, all, BlockSize, count);
      return all;
    }
  }

  public class HMACMD5 : HMAC {
    public HMACMD5() : this(RandomKey()) {}
    public HMACMD5(byte[] key) : base(Kind.Md5, key) {}
  }

  public class HMACSHA1 : HMAC {
    public HMACSHA1() : this(RandomKey()) {}
    public HMACSHA1(byte[] key) : base(Kind.Sha1, key) {}
  }

  public class HMACSHA256 : HMAC {
    public HMACSHA256() : this(RandomKey()) {}
    public HMACSHA256(byte[] key) : base(Kind.Sha256, key) {}
  }

  public abstract class DeriveBytes : IDisposable {
    public abstract byte[] GetBytes(int cb);
    public void Dispose() {}
  }

  /// Makes a key of a password, as PBKDF2 does it with `HMACSHA1`.
  public class Rfc2898DeriveBytes : DeriveBytes {
    readonly HMAC _hmac;
    byte[] _rest = new byte[0];
    int _block;

    public Rfc2898DeriveBytes(string password, byte[] salt) : this(password, salt, 1000) {}
    public Rfc2898DeriveBytes(string password, byte[] salt, int iterations)
        : this(Text.Encoding.UTF8.GetBytes(password), salt, iterations) {}
    public Rfc2898DeriveBytes(byte[] password, byte[] salt, int iterations) {
      if (Argument.NotNull(salt, nameof(salt)).Length < 8) {
        throw new ArgumentException("Salt is not at least eight bytes.", nameof(salt));
      }
      _hmac = new HMACSHA1(password);
      Salt = (byte[])salt.Clone();
      IterationCount = Argument.Positive(iterations, nameof(iterations));
    }

    public byte[] Salt { get; }
    public int IterationCount { get; }

    /// Each call goes on where the one before ended.
    public override byte[] GetBytes(int cb) {
      while (_rest.Length < Argument.Positive(cb, nameof(cb))) _rest = _rest.Concat(Next()).ToArray();
      byte[] bytes = _rest.Take(cb).ToArray();
      _rest = _rest.Skip(cb).ToArray();
      return bytes;
    }

    byte[] Next() {
      _block++;
      byte[] last = _hmac.ComputeHash(
          Salt.Concat(new[] {(byte)(_block >> 24), (byte)(_block >> 16), (byte)(_block >> 8), (byte)_block}).ToArray());
      var sum = (byte[])last.Clone();
      for (int round = 1; round < IterationCount; round++) {
        last = _hmac.ComputeHash(last);
        for (int i = 0; i < sum.Length; i++) sum[i] ^= last[i];
      }
      return sum;
    }
  }
}
