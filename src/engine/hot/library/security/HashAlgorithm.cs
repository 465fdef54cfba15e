using System.IO;

namespace System.Security.Cryptography {
  /// The engine digests all at once, so what comes in blocks is kept until the last of them.
  public abstract class HashAlgorithm : IDisposable {
    internal enum Kind { Md5, Sha1, Sha256 }

    readonly Kind _kind;
    readonly MemoryStream _blocks = new MemoryStream();

    internal HashAlgorithm(Kind kind) { _kind = kind; }

    static extern byte[] DigestOf(Kind kind, byte[] bytes, int start, int count);

    public virtual int HashSize => _kind == Kind.Md5 ? 128 : _kind == Kind.Sha1 ? 160 : 256;
    public virtual byte[] Hash { get; private set; }

    public virtual void Initialize() => _blocks.SetLength(0);
    public void Clear() => Dispose();
    public void Dispose() => _blocks.Dispose();

    public byte[] ComputeHash(byte[] buffer) => ComputeHash(buffer, 0, buffer?.Length ?? 0);
    public byte[] ComputeHash(byte[] buffer, int offset, int count) {
      _blocks.Write(buffer, offset, count);
      return Finish();
    }

    public byte[] ComputeHash(Stream inputStream) {
      inputStream.CopyTo(_blocks);
      return Finish();
    }

    public int TransformBlock(byte[] inputBuffer, int inputOffset, int inputCount, byte[] outputBuffer,
                              int outputOffset) {
      _blocks.Write(inputBuffer, inputOffset, inputCount);
      if (outputBuffer != null) Buffer.BlockCopy(inputBuffer, inputOffset, outputBuffer, outputOffset, inputCount);
      return inputCount;
    }

    public byte[] TransformFinalBlock(byte[] inputBuffer, int inputOffset, int inputCount) {
      ComputeHash(inputBuffer, inputOffset, inputCount);
      return new MemoryStream(inputBuffer, inputOffset, inputCount).ToArray();
    }

    internal virtual byte[] Digest(byte[] bytes, int count) => DigestOf(_kind, bytes, 0, count);

    byte[] Finish() {
      Hash = Digest(_blocks.GetBuffer(), (int)_blocks.Length);
      Initialize();
      return (byte[])Hash.Clone();
    }
  }

  public abstract class MD5 : HashAlgorithm {
    internal MD5() : base(Kind.Md5) {}
    public static MD5 Create() => new MD5CryptoServiceProvider();
  }

  public abstract class SHA1 : HashAlgorithm {
    internal SHA1() : base(Kind.Sha1) {}
    public static SHA1 Create() => new SHA1Managed();
  }

  public abstract class SHA256 : HashAlgorithm {
    internal SHA256() : base(Kind.Sha256) {}
    public static SHA256 Create() => new SHA256Managed();
  }

  public sealed class MD5CryptoServiceProvider : MD5 {}
  public sealed class SHA1CryptoServiceProvider : SHA1 {}
  public sealed class SHA256CryptoServiceProvider : SHA256 {}
  public class SHA1Managed : SHA1 {}
  public class SHA256Managed : SHA256 {}
}
