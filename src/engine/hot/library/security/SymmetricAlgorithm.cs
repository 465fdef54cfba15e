using System.Runtime.Serialization;

namespace System.Security.Cryptography {
  public enum CipherMode { CBC = 1, ECB, OFB, CFB, CTS }
  public enum PaddingMode { None = 1, PKCS7, Zeros, ANSIX923, ISO10126 }

  public class CryptographicException : SystemException {
    public CryptographicException() : base("Error occurred during a cryptographic operation.") {}
    public CryptographicException(string message) : base(message) {}
    public CryptographicException(string message, Exception inner) : base(message, inner) {}
    protected CryptographicException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public interface ICryptoTransform : IDisposable {
    int InputBlockSize { get; }
    int OutputBlockSize { get; }
    bool CanTransformMultipleBlocks { get; }
    bool CanReuseTransform { get; }
    int TransformBlock(byte[] inputBuffer, int inputOffset, int inputCount, byte[] outputBuffer, int outputOffset);
    byte[] TransformFinalBlock(byte[] inputBuffer, int inputOffset, int inputCount);
  }

  public sealed class KeySizes {
    public KeySizes(int minSize, int maxSize, int skipSize) {
      MinSize = minSize;
      MaxSize = maxSize;
      SkipSize = skipSize;
    }

    public int MinSize { get; }
    public int MaxSize { get; }
    public int SkipSize { get; }

    internal static bool Allow(KeySizes[] sizes, int size) => Array.Exists(sizes, range =>
        size >= range.MinSize && size <= range.MaxSize &&
        (size == range.MinSize || (range.SkipSize > 0 && (size - range.MinSize) % range.SkipSize == 0)));
  }

  /// All sizes are in bits.
  public abstract class SymmetricAlgorithm : IDisposable {
    protected int BlockSizeValue, FeedbackSizeValue, KeySizeValue;
    protected byte[] IVValue, KeyValue;
    protected KeySizes[] LegalBlockSizesValue, LegalKeySizesValue;
    protected CipherMode ModeValue = CipherMode.CBC;
    protected PaddingMode PaddingValue = PaddingMode.PKCS7;

    protected SymmetricAlgorithm() {}

    public virtual KeySizes[] LegalBlockSizes => LegalBlockSizesValue;
    public virtual KeySizes[] LegalKeySizes => LegalKeySizesValue;
    public bool ValidKeySize(int bitLength) => KeySizes.Allow(LegalKeySizes, bitLength);

    public virtual int BlockSize {
      get => BlockSizeValue;
      set => BlockSizeValue = KeySizes.Allow(LegalBlockSizes, value) ? value : throw Invalid("block size");
    }

    public virtual int FeedbackSize {
      get => FeedbackSizeValue;
      set => FeedbackSizeValue =
          value > 0 && value <= BlockSize && value % 8 == 0 ? value : throw Invalid("feedback size");
    }

    public virtual int KeySize {
      get => KeySizeValue;
      set {
        KeySizeValue = ValidKeySize(value) ? value : throw Invalid("key size");
        KeyValue = null;
      }
    }

    public virtual CipherMode Mode {
      get => ModeValue;
      set => ModeValue = value == CipherMode.CBC || value == CipherMode.ECB || value == CipherMode.CFB
          ? value : throw Invalid("cipher mode");
    }

    public virtual PaddingMode Padding {
      get => PaddingValue;
      set => PaddingValue =
          value >= PaddingMode.None && value <= PaddingMode.ISO10126 ? value : throw Invalid("padding mode");
    }

    public virtual byte[] Key {
      get {
        if (KeyValue == null) GenerateKey();
        return (byte[])KeyValue.Clone();
      }
      set {
        KeySize = Argument.NotNull(value, nameof(value)).Length * 8;
        KeyValue = (byte[])value.Clone();
      }
    }

    public virtual byte[] IV {
      get {
        if (IVValue == null) GenerateIV();
        return (byte[])IVValue.Clone();
      }
      set => IVValue = Argument.NotNull(value, nameof(value)).Length * 8 == BlockSize
          ? (byte[])value.Clone()
          : throw new CryptographicException("Specified initialization vector (IV) does not match the block size " +
                                             "for this algorithm.");
    }

    public abstract void GenerateKey();
    public abstract void GenerateIV();
    public abstract ICryptoTransform CreateEncryptor(byte[] rgbKey, byte[] rgbIV);
    public abstract ICryptoTransform CreateDecryptor(byte[] rgbKey, byte[] rgbIV);
    public virtual ICryptoTransform CreateEncryptor() => CreateEncryptor(Key, IV);
    public virtual ICryptoTransform CreateDecryptor() => CreateDecryptor(Key, IV);

    public void Clear() => Dispose();
    public void Dispose() => Dispose(true);
    protected virtual void Dispose(bool disposing) {}

    static Exception Invalid(string what) =>
        new CryptographicException("Specified " + what + " is not valid for this algorithm.");
  }
}
