using Rollendra.Game.Data;

namespace Rollendra.Game.Editor;

/// <summary>Puts an export into a folder of its own below "Exports": all of it, or nothing.</summary>
public static class ExportFolder
{
    /// <summary>Writes the exported files into a new folder. If that fails, nothing of it stays behind.</summary>
    /// <returns>The new folder.</returns>
    public static string Write(string levelName, ZozezivivData export)
    {
        var root = Utils.CreateDir(Context.UserRootPath, "Exports").FullName;
        var folderName = Utils.AlternativeDirectoryName(root, Utils.CheckFileName(levelName));
        var folder = Utils.CreateDir(root, folderName).FullName;
        try
        {
            File.WriteAllBytes(Path.Combine(folder, levelName + ".glb"), export.SourceGlb);
            File.WriteAllBytes(Path.Combine(folder, "Level1.ZOZEZIVIV"), export.Zozeziviv);
            var textures = Utils.CreateDir(folder, "textures").FullName;
            foreach (var (name, data) in export.Textures.DistinctBy(texture => texture.name))
                File.WriteAllBytes(Path.Combine(textures, Utils.CheckFileName(name)), data);
            return folder;
        }
        catch
        {
            Directory.Delete(folder, recursive: true);
            throw;
        }
    }
}
