namespace System.IO {
  /// The engine's files. The natives check the paths.
  static class Disk {
    public static extern bool HasFile(string path);
    public static extern bool HasFolder(string path);
    public static extern long Size(string path);
    public static extern DateTime LastWriteTime(string path);   // universal, as is the next
    public static extern DateTime LastAccessTime(string path);
    public static extern void SetTimes(string path, DateTime access, DateTime write);
    public static extern bool IsReadOnly(string path);
    public static extern void SetReadOnly(string path, bool isReadOnly);
    public static extern void CreateFolders(string path);
    public static extern void DeleteFile(string path);
    public static extern void DeleteTree(string path);
    public static extern void Copy(string from, string to, bool overwrite);
    public static extern void Move(string from, string to, bool overwrite);
    public static extern string Canonical(string path);
    public static extern void WriteAll(string path, byte[] bytes);
    /// Each path is followed by a NUL.
    public static extern string List(string folder, string pattern, bool deep, bool files, bool folders);

    public static bool IsThere(string path) => HasFile(path) || HasFolder(path);
    public static bool IsPath(string path) => !string.IsNullOrEmpty(path) && path.IndexOf('\0') < 0;
  }

  sealed class OpenFile {
    public enum Mode { Existing, OpenOrCreate, Create }

    public extern long Length { get; set; }
    /// `access` counts reading, writing and both from 0.
    public extern void Open(string path, Mode mode, int access);
    public extern int Read(long position, byte[] bytes, int start, int count);
    public extern void Write(long position, byte[] bytes, int start, int count);
    public extern void Flush();
    public extern void Close();
  }
}
