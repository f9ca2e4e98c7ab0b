using Rollendra.Game.Scripting;

namespace Rollendra.Game.Data;

/// <summary>Where visual scripts lie, and their step.</summary>
public sealed partial class Migrate
{
    public void MigrateScript(string file)
    {
        if (VersionFromFile(file) < v1410) MigrateScriptTo1410(file);
    }

    private void MigrateScripts(IEnumerable<string> resourcePaths)
    {
        foreach (var folder in resourcePaths.Select(path => Path.Combine(path, "scripts")).Where(IsFolder))
            foreach (var file in fs.Files(folder)) Guard("script", file, MigrateScript);
    }

    private void MigrateScriptTo1410(string file)
    {
        var owner = Path.GetFullPath(Path.Combine(file, "..", ".."));
        var old = ReadOld<GraphData_1_4_9>(owner, Read(file));
        var nodes = old.Nodes.OfType<NodeData_1_4_9>().Select(node => node.create());
        fs.Write(file, Encode(new Script { Nodes = [.. nodes], Version = v1410 }));
    }

    /// <summary>The folders of all levels and blocks.</summary>
    private IEnumerable<string> ResourcePaths() =>
        CampaignRoots.SelectMany(fs.Folders).SelectMany(fs.Folders).SelectMany(ResourcePathsOfLevel).Concat(BlockFolders(UserBlocks));

    private IEnumerable<string> ResourcePathsOfLevel(string folder)
    {
        if (!Holds(folder, LevelFile)) return [];
        var blocks = Path.Combine(folder, "blocks");
        return IsFolder(blocks) ? BlockFolders(blocks).Prepend(folder) : [folder];
    }

    private IEnumerable<string> BlockFolders(string folder) => fs.Folders(folder).Where(block => Holds(block, BlockFile));

    private bool IsFolder(string path) => fs.KindOf(path) == EntryKind.Folder;
}
