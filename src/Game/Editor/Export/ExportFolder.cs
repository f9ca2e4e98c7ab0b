using Rollendra.Game.Data;

namespace Rollendra.Game.Editor;

/// <summary>Writes exported levels to disk, each into its own subfolder of "Exports".</summary>
public static class ExportFolder
{
    /// <summary>The mesh-world file has the same name in every export.</summary>
    private const string MeshWorldFileName = "Level1.ZOZEZIVIV";

    /// <summary>Writes the exported files into a new folder. If that fails, deletes the folder.</summary>
    public static string Write(string levelName, ZozezivivData export)
    {
        var root = Utils.CreateDir(Context.UserRootPath, "Exports").FullName;
        var fileName = Utils.CheckFileName(levelName);
        var folder = Utils.CreateDir(root, Utils.AlternativeDirectoryName(root, fileName)).FullName;
        try
        {
            File.WriteAllBytes(Path.Combine(folder, fileName + ".glb"), export.SourceGlb);
            File.WriteAllBytes(Path.Combine(folder, MeshWorldFileName), export.Zozeziviv);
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
