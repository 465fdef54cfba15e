using System.IO;

namespace System.Security.Cryptography {
  /// The engine's digests. It makes one all at once, so what comes in blocks is kept until the last of them.
  sealed class Digest {
    public enum Kind { Md5, Sha1, Sha256, Sha384, Sha512 }

    readonly Kind _kind;
    readonly MemoryStream _blocks = new MemoryStream();

    public Digest(Kind kind) { _kind = kind; }

    static extern byte[] DigestOf(Kind kind, byte[] bytes, int start, int count);

    public int Size => new[] { 128, 160, 256, 384, 512 }[(int)_kind];
    /// What it takes in at a time.
    public int BlockSize => _kind >= Kind.Sha384 ? 128 : 64;
    public void Add(byte[] bytes, int start, int count) => _blocks.Write(bytes, start, count);
    public void Reset() => _blocks.SetLength(0);

    public byte[] Finish() {
      byte[] digest = DigestOf(_kind, _blocks.GetBuffer(), 0, (int)_blocks.Length);
      Reset();
      return digest;
    }
  }

  public abstract class HashAlgorithm : ICryptoTransform {
    protected internal byte[] HashValue;
    protected int HashSizeValue, State;

    protected HashAlgorithm() {}

    public static HashAlgorithm Create() => SHA1.Create();
    /// Null for a name that means nothing.
    public static HashAlgorithm Create(string hashName) {
      switch (hashName?.Replace("-", "")) {
        case "MD5": return MD5.Create();
        case "SHA": case "SHA1": return SHA1.Create();
        case "SHA256": return SHA256.Create();
        case "SHA384": return SHA384.Create();
        case "SHA512": return SHA512.Create();
        case "HMACMD5": return new HMACMD5();
        case "HMACSHA1": return new HMACSHA1();
        case "HMACSHA256": return new HMACSHA256();
        case "HMACSHA384": return new HMACSHA384();
        case "HMACSHA512": return new HMACSHA512();
        default: return null;
      }
    }

    public virtual int HashSize => HashSizeValue;
    public virtual byte[] Hash => (byte[])HashValue?.Clone();
    public virtual int InputBlockSize => 1;
    public virtual int OutputBlockSize => 1;
    public virtual bool CanTransformMultipleBlocks => true;
    public virtual bool CanReuseTransform => true;

    public abstract void Initialize();
    protected abstract void HashCore(byte[] array, int ibStart, int cbSize);
    protected abstract byte[] HashFinal();

    public void Clear() => Dispose();
    public void Dispose() => Dispose(true);
    protected virtual void Dispose(bool disposing) {}

    public byte[] ComputeHash(byte[] buffer) => ComputeHash(buffer, 0, Argument.NotNull(buffer, nameof(buffer)).Length);
    public byte[] ComputeHash(byte[] buffer, int offset, int count) {
      HashCore(Argument.Part(buffer, offset, count), offset, count);
      return Finish();
    }

    public byte[] ComputeHash(Stream inputStream) {
      var buffer = new byte[81920];
      for (int count; (count = inputStream.Read(buffer, 0, buffer.Length)) > 0;) HashCore(buffer, 0, count);
      return Finish();
    }

    public int TransformBlock(byte[] inputBuffer, int inputOffset, int inputCount, byte[] outputBuffer,
                              int outputOffset) {
      State = 1;
      HashCore(Argument.Part(inputBuffer, inputOffset, inputCount), inputOffset, inputCount);
      if (outputBuffer != null) Buffer.BlockCopy(inputBuffer, inputOffset, outputBuffer, outputOffset, inputCount);
      return inputCount;
    }

    public byte[] TransformFinalBlock(byte[] inputBuffer, int inputOffset, int inputCount) {
      ComputeHash(inputBuffer, inputOffset, inputCount);
      return new MemoryStream(inputBuffer, inputOffset, inputCount).ToArray();
    }

    byte[] Finish() {
      HashValue = HashFinal();
      Initialize();
      State = 0;
      return Hash;
    }
  }

  [SharedBase]
  public abstract class EngineHash : HashAlgorithm {
    readonly Digest _digest;

    internal EngineHash(Digest.Kind kind) {
      _digest = new Digest(kind);
      HashSizeValue = _digest.Size;
    }

    public override void Initialize() => _digest.Reset();
    protected override void HashCore(byte[] array, int ibStart, int cbSize) => _digest.Add(array, ibStart, cbSize);
    protected override byte[] HashFinal() => _digest.Finish();
  }

  public abstract class MD5 : EngineHash {
    protected MD5() : base(Digest.Kind.Md5) {}
    public static new MD5 Create() => new MD5CryptoServiceProvider();
  }

  public abstract class SHA1 : EngineHash {
    protected SHA1() : base(Digest.Kind.Sha1) {}
    public static new SHA1 Create() => new SHA1Managed();
  }

  public abstract class SHA256 : EngineHash {
    protected SHA256() : base(Digest.Kind.Sha256) {}
    public static new SHA256 Create() => new SHA256Managed();
  }

  public abstract class SHA384 : EngineHash {
    protected SHA384() : base(Digest.Kind.Sha384) {}
    public static new SHA384 Create() => new SHA384Managed();
  }

  public abstract class SHA512 : EngineHash {
    protected SHA512() : base(Digest.Kind.Sha512) {}
    public static new SHA512 Create() => new SHA512Managed();
  }

  public sealed class MD5CryptoServiceProvider : MD5 {}
  public sealed class SHA1CryptoServiceProvider : SHA1 {}
  public sealed class SHA256CryptoServiceProvider : SHA256 {}
  public class SHA1Managed : SHA1 {}
  public class SHA256Managed : SHA256 {}
  public class SHA384Managed : SHA384 {}
  public class SHA512Managed : SHA512 {}
}
