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

    public static DirectoryInfo GetParent(string path) {
      string parent = Path.GetDirectoryName(Path.GetFullPath(path));
      return parent == null ? null : new DirectoryInfo(parent);
    }

    public static string[] GetFileSystemEntries(string path) => GetFileSystemEntries(path, "*");
    public static string[] GetFileSystemEntries(string path, string searchPattern) =>
        GetFileSystemEntries(path, searchPattern, 0);
    public static string[] GetFileSystemEntries(string path, string searchPattern, SearchOption searchOption) =>
        List(path, searchPattern, searchOption, true, true);
    public static string[] GetFiles(string path) => GetFiles(path, "*");
    public static string[] GetFiles(string path, string searchPattern) => GetFiles(path, searchPattern, 0);
    public static string[] GetFiles(string path, string searchPattern, SearchOption searchOption) =>
        List(path, searchPattern, searchOption, true, false);
    public static string[] GetDirectories(string path) => GetDirectories(path, "*");
    public static string[] GetDirectories(string path, string searchPattern) => GetDirectories(path, searchPattern, 0);
    public static string[] GetDirectories(string path, string searchPattern, SearchOption searchOption) =>
        List(path, searchPattern, searchOption, false, true);

    public static IEnumerable<string> EnumerateFileSystemEntries(string path) => GetFileSystemEntries(path);
    public static IEnumerable<string> EnumerateFileSystemEntries(string path, string searchPattern) =>
        GetFileSystemEntries(path, searchPattern);
    public static IEnumerable<string> EnumerateFileSystemEntries(string path, string searchPattern,
                                                                 SearchOption searchOption) =>
        GetFileSystemEntries(path, searchPattern, searchOption);
    public static IEnumerable<string> EnumerateDirectories(string path) => GetDirectories(path);
    public static IEnumerable<string> EnumerateDirectories(string path, string searchPattern) =>
        GetDirectories(path, searchPattern);
    public static IEnumerable<string> EnumerateDirectories(string path, string searchPattern,
                                                           SearchOption searchOption) =>
        GetDirectories(path, searchPattern, searchOption);
    public static IEnumerable<string> EnumerateFiles(string path) => GetFiles(path);
    public static IEnumerable<string> EnumerateFiles(string path, string searchPattern) =>
        GetFiles(path, searchPattern);
    public static IEnumerable<string> EnumerateFiles(string path, string searchPattern, SearchOption searchOption) =>
        GetFiles(path, searchPattern, searchOption);

    public static DateTime GetLastWriteTime(string path) => File.GetLastWriteTime(path);
    public static DateTime GetLastWriteTimeUtc(string path) => File.GetLastWriteTimeUtc(path);
    public static DateTime GetLastAccessTime(string path) => File.GetLastAccessTime(path);
    public static DateTime GetLastAccessTimeUtc(string path) => File.GetLastAccessTimeUtc(path);
    public static DateTime GetCreationTime(string path) => File.GetCreationTime(path);
    public static DateTime GetCreationTimeUtc(string path) => File.GetCreationTimeUtc(path);
    public static void SetLastWriteTime(string path, DateTime lastWriteTime) =>
        File.SetLastWriteTime(path, lastWriteTime);
    public static void SetLastWriteTimeUtc(string path, DateTime lastWriteTimeUtc) =>
        File.SetLastWriteTimeUtc(path, lastWriteTimeUtc);
    public static void SetLastAccessTime(string path, DateTime lastAccessTime) =>
        File.SetLastAccessTime(path, lastAccessTime);
    public static void SetCreationTime(string path, DateTime creationTime) => File.SetCreationTime(path, creationTime);

    static string[] List(string path, string searchPattern, SearchOption option, bool files, bool folders) {
      string pattern = Argument.NotNull(searchPattern, nameof(searchPattern)) == "*.*" ? "*" : searchPattern;
      return Disk.List(path, pattern, option == SearchOption.AllDirectories, files, folders)
          .Split(new[] {'\0'}, StringSplitOptions.RemoveEmptyEntries);
    }
  }
}
