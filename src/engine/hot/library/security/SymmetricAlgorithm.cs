using System.IO;

namespace System.Security.Cryptography {
  public enum CipherMode { CBC = 1, ECB, OFB, CFB, CTS }
  public enum PaddingMode { None = 1, PKCS7, Zeros, ANSIX923, ISO10126 }
  public enum CryptoStreamMode { Read, Write }

  public class CryptographicException : SystemException {
    public CryptographicException() : base("Error occurred during a cryptographic operation.") {}
    public CryptographicException(string message) : base(message) {}
    public CryptographicException(string message, Exception inner) : base(message, inner) {}
  }

  public interface ICryptoTransform : IDisposable {
    int InputBlockSize { get; }
    int OutputBlockSize { get; }
    bool CanTransformMultipleBlocks { get; }
    bool CanReuseTransform { get; }
    int TransformBlock(byte[] inputBuffer, int inputOffset, int inputCount, byte[] outputBuffer, int outputOffset);
    byte[] TransformFinalBlock(byte[] inputBuffer, int inputOffset, int inputCount);
  }

  /// Always AES, in the mode and with the padding that are usual.
  public abstract class SymmetricAlgorithm : IDisposable {
    byte[] _key = Random(32), _vector = Random(16);

    internal SymmetricAlgorithm() {}

    public virtual int BlockSize { get => 128; set => Only(128, value, "block size"); }
    public virtual CipherMode Mode { get => CipherMode.CBC; set => Only(CipherMode.CBC, value, "cipher mode"); }
    public virtual PaddingMode Padding {
      get => PaddingMode.PKCS7;
      set => Only(PaddingMode.PKCS7, value, "padding mode");
    }

    public virtual int KeySize {
      get => _key.Length * 8;
      set => Key = Random(value / 8);
    }

    public virtual byte[] Key {
      get => (byte[])_key.Clone();
      set => _key = CheckedKey(value);
    }

    public virtual byte[] IV {
      get => (byte[])_vector.Clone();
      set => _vector = CheckedVector(value);
    }

    public virtual void GenerateKey() { _key = Random(_key.Length); }
    public virtual void GenerateIV() { _vector = Random(16); }

    public virtual ICryptoTransform CreateEncryptor() => CreateEncryptor(_key, _vector);
    public virtual ICryptoTransform CreateEncryptor(byte[] rgbKey, byte[] rgbIV) =>
        new Transform(CheckedKey(rgbKey), CheckedVector(rgbIV), true);
    public virtual ICryptoTransform CreateDecryptor() => CreateDecryptor(_key, _vector);
    public virtual ICryptoTransform CreateDecryptor(byte[] rgbKey, byte[] rgbIV) =>
        new Transform(CheckedKey(rgbKey), CheckedVector(rgbIV), false);

    public void Clear() => Dispose();
    public void Dispose() {}

    static extern byte[] Encrypt(byte[] key, byte[] vector, byte[] bytes);
    static extern byte[] Decrypt(byte[] key, byte[] vector, byte[] bytes);

    static byte[] Random(int count) {
      var bytes = new byte[count];
      RandomNumberGenerator.FillRandomly(bytes);
      return bytes;
    }

    static byte[] CheckedKey(byte[] key) {
      int length = Argument.NotNull(key, nameof(key)).Length;
      return length == 16 || length == 24 || length == 32 ? (byte[])key.Clone() : throw Invalid("key size");
    }

    static byte[] CheckedVector(byte[] vector) =>
        Argument.NotNull(vector, nameof(vector)).Length == 16
            ? (byte[])vector.Clone()
            : throw new CryptographicException("Specified initialization vector (IV) does not match the block size " +
                                               "for this algorithm.");

    static void Only<T>(T possible, T value, string what) {
      if (!possible.Equals(value)) throw Invalid(what);
    }

    static Exception Invalid(string what) =>
        new CryptographicException("Specified " + what + " is not valid for this algorithm.");

    /// Keeps what comes in blocks until the last of them.
    sealed class Transform : ICryptoTransform {
      readonly byte[] _key, _vector;
      readonly bool _encrypts;
      readonly MemoryStream _blocks = new MemoryStream();

      public Transform(byte[] key, byte[] vector, bool encrypts) {
        _key = key;
        _vector = vector;
        _encrypts = encrypts;
      }

      public int InputBlockSize => 16;
      public int OutputBlockSize => 16;
      public bool CanTransformMultipleBlocks => true;
      public bool CanReuseTransform => true;

      public int TransformBlock(byte[] inputBuffer, int inputOffset, int inputCount, byte[] outputBuffer,
                                int outputOffset) {
        _blocks.Write(inputBuffer, inputOffset, inputCount);
        return 0;
      }

      public byte[] TransformFinalBlock(byte[] inputBuffer, int inputOffset, int inputCount) {
        _blocks.Write(inputBuffer, inputOffset, inputCount);
        byte[] all = _blocks.ToArray();
        _blocks.SetLength(0);
        if (_encrypts) return Encrypt(_key, _vector, all);
        if (all.Length == 0) return all;
        try {
          return Decrypt(_key, _vector, all);
        } catch (InvalidDataException) {
          throw new CryptographicException("Padding is invalid and cannot be removed.");
        }
      }

      public void Dispose() => _blocks.Dispose();
    }
  }

  public abstract class Aes : SymmetricAlgorithm {
    internal Aes() {}
    public static Aes Create() => new AesManaged();
  }

  public abstract class Rijndael : SymmetricAlgorithm {
    internal Rijndael() {}
    public static Rijndael Create() => new RijndaelManaged();
  }

  public sealed class AesManaged : Aes {}
  public sealed class AesCryptoServiceProvider : Aes {}
  public sealed class RijndaelManaged : Rijndael {}

  /// What is written is transformed as a whole when the stream is closed. The first read takes all that the other
  /// stream has.
  public class CryptoStream : OneWayStream {
    readonly Stream _stream;
    readonly ICryptoTransform _transform;
    readonly CryptoStreamMode _mode;
    MemoryStream _read;
    bool _isClosed;

    public CryptoStream(Stream stream, ICryptoTransform transform, CryptoStreamMode mode) {
      _stream = mode == CryptoStreamMode.Read ? Readable(stream) : Writable(stream);
      _transform = Argument.NotNull(transform, nameof(transform));
      _mode = mode;
    }

    public bool HasFlushedFinalBlock { get; private set; }
    public override bool CanRead => !_isClosed && _mode == CryptoStreamMode.Read;
    public override bool CanWrite => !_isClosed && _mode == CryptoStreamMode.Write;

    public override int Read(byte[] buffer, int offset, int count) {
      if (!CanRead) throw Unable("reading");
      if (_read == null) {
        var all = new MemoryStream();
        _stream.CopyTo(all);
        _read = new MemoryStream(_transform.TransformFinalBlock(all.GetBuffer(), 0, (int)all.Length));
      }
      return _read.Read(buffer, offset, count);
    }

    public override void Write(byte[] buffer, int offset, int count) {
      if (!CanWrite) throw Unable("writing");
      Argument.Part(buffer, offset, count);
      var output = new byte[count + _transform.OutputBlockSize];
      _stream.Write(output, 0, _transform.TransformBlock(buffer, offset, count, output, 0));
    }

    public void FlushFinalBlock() {
      if (HasFlushedFinalBlock) throw new NotSupportedException("FlushFinalBlock() was called more than once.");
      HasFlushedFinalBlock = true;
      byte[] last = _transform.TransformFinalBlock(new byte[0], 0, 0);
      _stream.Write(last, 0, last.Length);
      _stream.Flush();
    }

    protected override void Dispose(bool disposing) {
      if (_isClosed) return;
      _isClosed = true;
      try {
        if (_mode == CryptoStreamMode.Write && !HasFlushedFinalBlock) FlushFinalBlock();
      } finally {
        _stream.Dispose();
      }
    }
  }
}
