using System.IO;

namespace System.Security.Cryptography {
  /// AES, which is Rijndael with blocks of 128 bits.
  [SharedBase]
  public abstract class AesAlgorithm : SymmetricAlgorithm {
    internal AesAlgorithm(int feedbackSize) {
      LegalBlockSizesValue = new[] { new KeySizes(128, 128, 0) };
      LegalKeySizesValue = new[] { new KeySizes(128, 256, 64) };
      BlockSizeValue = 128;
      KeySizeValue = 256;
      FeedbackSizeValue = feedbackSize;
    }

    public override void GenerateKey() => KeyValue = RandomNumberGenerator.Bytes(KeySize / 8);
    public override void GenerateIV() => IVValue = RandomNumberGenerator.Bytes(BlockSize / 8);
    public override ICryptoTransform CreateEncryptor(byte[] rgbKey, byte[] rgbIV) => Transform(rgbKey, rgbIV, true);
    public override ICryptoTransform CreateDecryptor(byte[] rgbKey, byte[] rgbIV) => Transform(rgbKey, rgbIV, false);

    /// In bytes, what the padding fills up.
    internal virtual int Unit => BlockSize / 8;

    ICryptoTransform Transform(byte[] key, byte[] vector, bool encrypts) {
      if (!ValidKeySize(Argument.NotNull(key, "rgbKey").Length * 8))
        throw new ArgumentException("Specified key is not a valid size for this algorithm.", "rgbKey");
      if (Mode == CipherMode.ECB) vector = new byte[0];
      else if (Argument.NotNull(vector, "rgbIV").Length != BlockSize / 8)
        throw new ArgumentException("Specified initialization vector (IV) does not match the block size for this " +
                                    "algorithm.", "rgbIV");
      return new AesTransform(key, vector, encrypts, Mode == CipherMode.CFB ? FeedbackSize / 8 : 0, Padding, Unit);
    }
  }

  public abstract class Aes : AesAlgorithm {
    protected Aes() : base(8) {}
    public static Aes Create() => new AesCryptoServiceProvider();
  }

  public abstract class Rijndael : AesAlgorithm {
    protected Rijndael() : base(128) {}
    public static Rijndael Create() => new RijndaelManaged();
    internal override int Unit => Mode == CipherMode.CFB ? FeedbackSize / 8 : base.Unit;
  }

  public sealed class AesManaged : Aes {}
  public sealed class AesCryptoServiceProvider : Aes {}
  public sealed class RijndaelManaged : Rijndael {}

  sealed class AesTransform : ICryptoTransform {
    const int Block = 16;

    readonly byte[] _key, _firstVector;
    readonly bool _encrypts;
    readonly int _feedback;  // in bytes, and 0 unless the cipher makes a stream of them
    readonly PaddingMode _padding;
    readonly MemoryStream _held = new MemoryStream();
    byte[] _vector;

    public AesTransform(byte[] key, byte[] vector, bool encrypts, int feedback, PaddingMode padding, int unit) {
      _key = (byte[])key.Clone();
      _vector = _firstVector = (byte[])vector.Clone();
      _encrypts = encrypts;
      _feedback = feedback;
      _padding = padding;
      InputBlockSize = unit;
    }

    // Whole blocks. Without a vector each stands for itself.
    static extern byte[] Encrypt(byte[] key, byte[] vector, byte[] bytes);
    static extern byte[] Decrypt(byte[] key, byte[] vector, byte[] bytes);

    public int InputBlockSize { get; }
    public int OutputBlockSize => InputBlockSize;
    public bool CanTransformMultipleBlocks => true;
    public bool CanReuseTransform => true;
    bool HasPadding => _padding != PaddingMode.None && _padding != PaddingMode.Zeros;

    /// Gives all whole blocks so far, but for the one that may end in padding.
    public int TransformBlock(byte[] inputBuffer, int inputOffset, int inputCount, byte[] outputBuffer,
                              int outputOffset) {
      _held.Write(inputBuffer, inputOffset, inputCount);
      int count = (int)_held.Length, ready = count - count % InputBlockSize;
      if (!_encrypts && HasPadding && ready == count) ready -= InputBlockSize;
      if (ready <= 0) return 0;
      byte[] all = _held.ToArray();
      _held.SetLength(0);
      _held.Write(all, ready, count - ready);
      Array.Resize(ref all, ready);
      Buffer.BlockCopy(Run(all), 0, outputBuffer, outputOffset, ready);
      return ready;
    }

    public byte[] TransformFinalBlock(byte[] inputBuffer, int inputOffset, int inputCount) {
      _held.Write(inputBuffer, inputOffset, inputCount);
      byte[] all = _held.ToArray();
      _held.SetLength(0);
      if (_encrypts) all = Padded(all);
      if (all.Length % InputBlockSize != 0) throw new CryptographicException("Length of the data is invalid.");
      byte[] result = Run(all);
      _vector = _firstVector;
      return _encrypts || !HasPadding || result.Length == 0 ? result : Unpadded(result);
    }

    public void Dispose() => _held.Dispose();

    byte[] Run(byte[] bytes) {
      if (bytes.Length == 0) return bytes;
      if (_feedback > 0) return RunStream(bytes);
      byte[] result = _encrypts ? Encrypt(_key, _vector, bytes) : Decrypt(_key, _vector, bytes);
      if (_vector.Length > 0) {
        _vector = new byte[Block];
        Buffer.BlockCopy(_encrypts ? result : bytes, bytes.Length - Block, _vector, 0, Block);
      }
      return result;
    }

    /// Each piece is mixed with the encrypted vector, and then moves into the vector from behind.
    byte[] RunStream(byte[] bytes) {
      var result = new byte[bytes.Length];
      for (int start = 0; start < bytes.Length; start += _feedback) {
        byte[] mask = Encrypt(_key, new byte[0], _vector);
        int count = Math.Min(_feedback, bytes.Length - start);
        for (int i = 0; i < count; i++) result[start + i] = (byte)(bytes[start + i] ^ mask[i]);
        var next = new byte[Block];
        Buffer.BlockCopy(_vector, count, next, 0, Block - count);
        Buffer.BlockCopy(_encrypts ? result : bytes, start, next, Block - count, count);
        _vector = next;
      }
      return result;
    }

    byte[] Padded(byte[] bytes) {
      int missing = InputBlockSize - bytes.Length % InputBlockSize;
      if (_padding == PaddingMode.None || (_padding == PaddingMode.Zeros && missing == InputBlockSize)) return bytes;
      var padded = new byte[bytes.Length + missing];
      bytes.CopyTo(padded, 0);
      if (_padding == PaddingMode.ISO10126) RandomNumberGenerator.Bytes(missing).CopyTo(padded, bytes.Length);
      if (_padding == PaddingMode.PKCS7) Array.Fill(padded, (byte)missing, bytes.Length, missing);
      if (HasPadding) padded[padded.Length - 1] = (byte)missing;
      return padded;
    }

    byte[] Unpadded(byte[] padded) {
      int count = padded[padded.Length - 1];
      bool isValid = count > 0 && count <= InputBlockSize;
      for (int i = 2; isValid && i <= count && _padding != PaddingMode.ISO10126; i++)
        isValid = padded[padded.Length - i] == (_padding == PaddingMode.PKCS7 ? count : 0);
      if (!isValid) throw new CryptographicException("Padding is invalid and cannot be removed.");
      Array.Resize(ref padded, padded.Length - count);
      return padded;
    }
  }
}
