using System.Collections.Generic;

namespace System.IO {
  public enum SearchOption { TopDirectoryOnly, AllDirectories }

  public static class Directory {
    public static bool Exists(string path) => Disk.IsPath(path) && Disk.HasFolder(path);
    public static string GetCurrentDirectory() => Disk.Canonical(".");
    public static void Move(string sourceDirName, string destDirName) => Disk.Move(sourceDirName, destDirName, false);

    public static DirectoryInfo CreateDirectory(string path) {
      Disk.CreateFolders(path);
      return new DirectoryInfo(path);
    }

    public static void Delete(string path) => Delete(path, false);
    public static void Delete(string path, bool recursive) {
      if (GetFileSystemEntries(path).Length > 0 && !recursive) throw new IOException("The directory is not empty.");
      Disk.DeleteTree(path);
    }

    public static string[] GetFileSystemEntries(string path) => List(path, "*", 0, true, true);
    public static string[] GetFiles(string path) => GetFiles(path, "*");
    public static string[] GetFiles(string path, string searchPattern) => GetFiles(path, searchPattern, 0);
    public static string[] GetFiles(string path, string searchPattern, SearchOption searchOption) =>
        List(path, searchPattern, searchOption, true, false);
    public static string[] GetDirectories(string path) => GetDirectories(path, "*");
    public static string[] GetDirectories(string path, string searchPattern) => GetDirectories(path, searchPattern, 0);
    public static string[] GetDirectories(string path, string searchPattern, SearchOption searchOption) =>
        List(path, searchPattern, searchOption, false, true);

    public static IEnumerable<string> EnumerateDirectories(string path) => GetDirectories(path);
    public static IEnumerable<string> EnumerateFiles(string path) => GetFiles(path);
    public static IEnumerable<string> EnumerateFiles(string path, string searchPattern) =>
        GetFiles(path, searchPattern);
    public static IEnumerable<string> EnumerateFiles(string path, string searchPattern, SearchOption searchOption) =>
        GetFiles(path, searchPattern, searchOption);

    static string[] List(string path, string searchPattern, SearchOption option, bool files, bool folders) {
      string pattern = Argument.NotNull(searchPattern, nameof(searchPattern)) == "*.*" ? "*" : searchPattern;
      return Disk.List(path, pattern, option == SearchOption.AllDirectories, files, folders)
          .Split(new[] {'\0'}, StringSplitOptions.RemoveEmptyEntries);
    }
  }

  public abstract class FileSystemInfo {
    readonly string _given;

    internal FileSystemInfo(string path) { FullName = Path.GetFullPath(_given = path); }

    public virtual string FullName { get; }
    public virtual string Name => Path.GetFileName(FullName.TrimEnd('/'));
    public string Extension => Path.GetExtension(FullName);
    public abstract bool Exists { get; }
    public abstract void Delete();
    public override string ToString() => _given;
  }

  public sealed class FileInfo : FileSystemInfo {
    public FileInfo(string fileName) : base(fileName) {}

    public long Length => Disk.Size(FullName);
    public string DirectoryName => Path.GetDirectoryName(FullName);
    public override bool Exists => File.Exists(FullName);
    public override void Delete() => File.Delete(FullName);
  }

  public sealed class DirectoryInfo : FileSystemInfo {
    public DirectoryInfo(string path) : base(path) {}

    public override bool Exists => Directory.Exists(FullName);
    public void Create() => Disk.CreateFolders(FullName);
    public override void Delete() => Delete(false);
    public void Delete(bool recursive) => Directory.Delete(FullName, recursive);
  }
}
