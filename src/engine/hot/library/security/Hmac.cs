using System.Linq;

namespace System.Security.Cryptography {
  public abstract class KeyedHashAlgorithm : HashAlgorithm {
    protected byte[] KeyValue;

    protected KeyedHashAlgorithm() {}

    public virtual byte[] Key {
      get => (byte[])KeyValue.Clone();
      set => KeyValue = (byte[])Argument.NotNull(value, nameof(value)).Clone();
    }
  }

  /// As RFC 2104 has it.
  public abstract class HMAC : KeyedHashAlgorithm {
    readonly Digest _digest;
    bool _hasBegun;

    internal HMAC(Digest.Kind kind, byte[] key) {
      _digest = new Digest(kind);
      HashSizeValue = _digest.Size;
      Key = key ?? RandomNumberGenerator.Bytes(_digest.BlockSize);
    }

    public override void Initialize() {
      _digest.Reset();
      _hasBegun = false;
    }

    protected override void HashCore(byte[] array, int ibStart, int cbSize) {
      if (!_hasBegun) AddKey(0x36);
      _hasBegun = true;
      _digest.Add(array, ibStart, cbSize);
    }

    protected override byte[] HashFinal() {
      if (!_hasBegun) AddKey(0x36);
      byte[] inner = _digest.Finish();
      AddKey(0x5C);
      _digest.Add(inner, 0, inner.Length);
      return _digest.Finish();
    }

    void AddKey(byte mask) {
      byte[] key = KeyValue;
      if (key.Length > _digest.BlockSize) {
        _digest.Add(key, 0, key.Length);
        key = _digest.Finish();
      }
      var masked = new byte[_digest.BlockSize];
      for (int i = 0; i < masked.Length; i++) masked[i] = (byte)(mask ^ (i < key.Length ? key[i] : 0));
      _digest.Add(masked, 0, masked.Length);
    }
  }

  public class HMACMD5 : HMAC {
    public HMACMD5() : base(Digest.Kind.Md5, null) {}
    public HMACMD5(byte[] key) : base(Digest.Kind.Md5, Argument.NotNull(key, nameof(key))) {}
  }

  public class HMACSHA1 : HMAC {
    public HMACSHA1() : base(Digest.Kind.Sha1, null) {}
    public HMACSHA1(byte[] key) : base(Digest.Kind.Sha1, Argument.NotNull(key, nameof(key))) {}
  }

  public class HMACSHA256 : HMAC {
    public HMACSHA256() : base(Digest.Kind.Sha256, null) {}
    public HMACSHA256(byte[] key) : base(Digest.Kind.Sha256, Argument.NotNull(key, nameof(key))) {}
  }

  public class HMACSHA384 : HMAC {
    public HMACSHA384() : base(Digest.Kind.Sha384, null) {}
    public HMACSHA384(byte[] key) : base(Digest.Kind.Sha384, Argument.NotNull(key, nameof(key))) {}
  }

  public class HMACSHA512 : HMAC {
    public HMACSHA512() : base(Digest.Kind.Sha512, null) {}
    public HMACSHA512(byte[] key) : base(Digest.Kind.Sha512, Argument.NotNull(key, nameof(key))) {}
  }

  public struct HashAlgorithmName {
    public HashAlgorithmName(string name) { Name = name; }

    public static HashAlgorithmName MD5 => new HashAlgorithmName("MD5");
    public static HashAlgorithmName SHA1 => new HashAlgorithmName("SHA1");
    public static HashAlgorithmName SHA256 => new HashAlgorithmName("SHA256");
    public static HashAlgorithmName SHA384 => new HashAlgorithmName("SHA384");
    public static HashAlgorithmName SHA512 => new HashAlgorithmName("SHA512");
    public string Name { get; }
    public override string ToString() => Name ?? "";
  }

  /// A digest of data that comes in pieces.
  public sealed class IncrementalHash : IDisposable {
    readonly HashAlgorithm _algorithm;

    IncrementalHash(HashAlgorithmName name, HashAlgorithm algorithm) {
      AlgorithmName = name;
      _algorithm = algorithm ?? throw new CryptographicException("'" + name + "' is not a known hash algorithm.");
    }

    public HashAlgorithmName AlgorithmName { get; }

    public static IncrementalHash CreateHash(HashAlgorithmName hashAlgorithm) =>
        new IncrementalHash(hashAlgorithm, HashAlgorithm.Create(hashAlgorithm.Name));
    public static IncrementalHash CreateHMAC(HashAlgorithmName hashAlgorithm, byte[] key) {
      var algorithm = (KeyedHashAlgorithm)HashAlgorithm.Create("HMAC" + hashAlgorithm.Name);
      var made = new IncrementalHash(hashAlgorithm, algorithm);
      algorithm.Key = key;
      return made;
    }

    public void AppendData(byte[] data) => AppendData(data, 0, Argument.NotNull(data, nameof(data)).Length);
    public void AppendData(byte[] data, int offset, int count) =>
        _algorithm.TransformBlock(data, offset, count, null, 0);

    public byte[] GetHashAndReset() {
      _algorithm.TransformFinalBlock(new byte[0], 0, 0);
      return _algorithm.Hash;
    }

    public void Dispose() => _algorithm.Dispose();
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
