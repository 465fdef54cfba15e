using System.Collections.Generic;
using System.Linq;
using System.Text;

namespace System.IO {
  [Flags]
  public enum FileAttributes {
    ReadOnly = 1, Hidden = 2, System = 4, Directory = 16, Archive = 32, Device = 64, Normal = 128, Temporary = 256,
    SparseFile = 512, ReparsePoint = 1024, Compressed = 2048, Offline = 4096, NotContentIndexed = 8192,
    Encrypted = 16384, IntegrityStream = 32768, NoScrubData = 131072,
  }

  /// What is written as a whole is there as a whole or not at all.
  public static class File {
    public static bool Exists(string path) => Disk.IsPath(path) && Disk.HasFile(path);
    public static void Delete(string path) => Disk.DeleteFile(path);
    public static void Copy(string sourceFileName, string destFileName) => Copy(sourceFileName, destFileName, false);
    public static void Copy(string sourceFileName, string destFileName, bool overwrite) =>
        Disk.Copy(sourceFileName, destFileName, overwrite);
    public static void Move(string sourceFileName, string destFileName) =>
        Disk.Move(sourceFileName, destFileName, false);
    public static DateTime GetLastWriteTime(string path) => GetLastWriteTimeUtc(path).ToLocalTime();
    /// For a file that isn't there, this method and the next give the beginning of the year 1601.
    public static DateTime GetLastWriteTimeUtc(string path) =>
        Disk.IsThere(path) ? Disk.LastWriteTime(path) : DateTime.FromFileTimeUtc(0);
    public static DateTime GetLastAccessTime(string path) => GetLastAccessTimeUtc(path).ToLocalTime();
    public static DateTime GetLastAccessTimeUtc(string path) =>
        Disk.IsThere(path) ? Disk.LastAccessTime(path) : DateTime.FromFileTimeUtc(0);
    public static void SetLastWriteTime(string path, DateTime lastWriteTime) =>
        SetLastWriteTimeUtc(path, lastWriteTime.ToUniversalTime());
    public static void SetLastWriteTimeUtc(string path, DateTime lastWriteTimeUtc) =>
        Disk.SetTimes(path, Disk.LastAccessTime(path), lastWriteTimeUtc);
    public static void SetLastAccessTime(string path, DateTime lastAccessTime) =>
        SetLastAccessTimeUtc(path, lastAccessTime.ToUniversalTime());
    public static void SetLastAccessTimeUtc(string path, DateTime lastAccessTimeUtc) =>
        Disk.SetTimes(path, lastAccessTimeUtc, Disk.LastWriteTime(path));

    // The system lets nobody set the time of creation, so the last write stands for it.
    public static DateTime GetCreationTime(string path) => GetLastWriteTime(path);
    public static DateTime GetCreationTimeUtc(string path) => GetLastWriteTimeUtc(path);
    public static void SetCreationTime(string path, DateTime creationTime) => SetLastWriteTime(path, creationTime);
    public static void SetCreationTimeUtc(string path, DateTime creationTimeUtc) =>
        SetLastWriteTimeUtc(path, creationTimeUtc);

    public static FileAttributes GetAttributes(string path) {
      FileAttributes traits = Disk.IsReadOnly(path) ? FileAttributes.ReadOnly : 0;
      if (Disk.HasFolder(path)) traits |= FileAttributes.Directory;
      if (Path.GetFileName(path).StartsWith(".")) traits |= FileAttributes.Hidden;
      return traits == 0 ? FileAttributes.Normal : traits;
    }

    /// The others can't be changed.
    public static void SetAttributes(string path, FileAttributes fileAttributes) =>
        Disk.SetReadOnly(path, (fileAttributes & FileAttributes.ReadOnly) != 0);

    public static FileStream Open(string path, FileMode mode) => new FileStream(path, mode);
    public static FileStream Open(string path, FileMode mode, FileAccess access) => new FileStream(path, mode, access);
    public static FileStream Open(string path, FileMode mode, FileAccess access, FileShare share) =>
        new FileStream(path, mode, access, share);
    public static FileStream Create(string path) => Open(path, FileMode.Create);
    public static FileStream Create(string path, int bufferSize) =>
        new FileStream(path, FileMode.Create, FileAccess.ReadWrite, FileShare.None, bufferSize);
    public static FileStream OpenRead(string path) => Open(path, FileMode.Open, FileAccess.Read);
    public static FileStream OpenWrite(string path) => Open(path, FileMode.OpenOrCreate, FileAccess.Write);
    public static StreamReader OpenText(string path) => new StreamReader(path);
    public static StreamWriter CreateText(string path) => new StreamWriter(path);
    public static StreamWriter AppendText(string path) => new StreamWriter(path, true);

    public static byte[] ReadAllBytes(string path) {
      using (var reader = new BinaryReader(OpenRead(path))) {
        return reader.ReadBytes(checked((int)reader.BaseStream.Length));
      }
    }

    public static string ReadAllText(string path) => ReadAllText(path, Encoding.UTF8);
    public static string ReadAllText(string path, Encoding encoding) {
      using (var reader = new StreamReader(path, encoding)) return reader.ReadToEnd();
    }

    public static string[] ReadAllLines(string path) => ReadAllLines(path, Encoding.UTF8);
    public static string[] ReadAllLines(string path, Encoding encoding) => ReadLines(path, encoding).ToArray();
    public static IEnumerable<string> ReadLines(string path) => ReadLines(path, Encoding.UTF8);
    public static IEnumerable<string> ReadLines(string path, Encoding encoding) {
      Disk.Size(path);  // fails now, not in the loop, where there is no file
      return Lines(path, encoding);
    }

    public static void WriteAllBytes(string path, byte[] bytes) =>
        Disk.WriteAll(path, Argument.NotNull(bytes, nameof(bytes)));

    public static void WriteAllText(string path, string contents) => WriteAllText(path, contents, Encoding.Default);
    public static void WriteAllText(string path, string contents, Encoding encoding) {
      var bytes = new MemoryStream();
      using (var writer = new StreamWriter(bytes, encoding)) writer.Write(contents);
      WriteAllBytes(path, bytes.ToArray());
    }

    public static void WriteAllLines(string path, string[] contents) => WriteAllText(path, Joined(contents));
    public static void WriteAllLines(string path, IEnumerable<string> contents) => WriteAllText(path, Joined(contents));
    public static void WriteAllLines(string path, string[] contents, Encoding encoding) =>
        WriteAllText(path, Joined(contents), encoding);
    public static void WriteAllLines(string path, IEnumerable<string> contents, Encoding encoding) =>
        WriteAllText(path, Joined(contents), encoding);

    public static void AppendAllLines(string path, IEnumerable<string> contents) =>
        AppendAllText(path, Joined(contents));
    public static void AppendAllText(string path, string contents) => AppendAllText(path, contents, Encoding.Default);
    public static void AppendAllText(string path, string contents, Encoding encoding) {
      using (var writer = new StreamWriter(path, true, encoding)) writer.Write(contents);
    }

    static string Joined(IEnumerable<string> contents) =>
        string.Concat(Argument.NotNull(contents, nameof(contents)).Select(line => line + "\n"));

    static IEnumerable<string> Lines(string path, Encoding encoding) {
      using (var reader = new StreamReader(path, encoding)) {
        for (string line; (line = reader.ReadLine()) != null;) yield return line;
      }
    }
  }
}
