namespace System.Security.Cryptography {
  /// The system's own source.
  public abstract class RandomNumberGenerator : IDisposable {
    internal static extern void FillRandomly(byte[] bytes);
    internal static byte[] Bytes(int count) {
      var bytes = new byte[count];
      FillRandomly(bytes);
      return bytes;
    }

    public static RandomNumberGenerator Create() => new RNGCryptoServiceProvider();
    public abstract void GetBytes(byte[] data);
    public void Dispose() {}
  }

  public sealed class RNGCryptoServiceProvider : RandomNumberGenerator {
    public override void GetBytes(byte[] data) => FillRandomly(Argument.NotNull(data, nameof(data)));
  }
}
