using System;
using System.IO;
using System.Security.Cryptography;
using System.Text;

static class SavedGame {
  static string Hex(byte[] bytes) => BitConverter.ToString(bytes).Replace("-", "").ToLower();

  static void Main() {
    Console.SetOut(new StreamWriter(Console.OpenStandardOutput()) {AutoFlush = false});
    var saved = new MemoryStream();
    using (var writer = new BinaryWriter(new BufferedStream(saved, 64))) {
      for (int level = 0; level < 40; level++) {
        writer.Write((short)-level);
        writer.Write(level * 1234567890123);
        writer.Write(level / 4f);
        writer.Write(level % 3 == 0);
        writer.Write('€');
        writer.Write(new string('é', level * 2) + "😀");
      }
    }
    byte[] bytes = saved.ToArray();
    foreach (var digest in new HashAlgorithm[] {MD5.Create(), SHA1.Create(), SHA256.Create()}) {
      using (digest) Console.WriteLine(Hex(digest.ComputeHash(bytes)));
    }
    using (var reader = new BinaryReader(new MemoryStream(bytes), Encoding.UTF8)) {
      while (reader.BaseStream.Position < bytes.Length) {
        Console.WriteLine("{0} {1} {2} {3} {4} {5}", reader.ReadInt16(), reader.ReadInt64(), reader.ReadSingle(),
                          reader.ReadBoolean(), reader.ReadChar(), reader.ReadString());
      }
    }
    Console.Out.Flush();
  }
}
