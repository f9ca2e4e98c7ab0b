/*
 * Upgrades the visual scripts of levels, their blocks and global blocks to 1.4.10. MigrateScripts
 * walks from the root folders down to the "scripts" folders, where MigrateScript handles one file
 * at a time. The walk goes through TryMigrateEach, so a failing item is logged and its siblings
 * still run, unless a NoRoomException ends everything.
 */
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Data;

/// <summary>The migration of visual scripts.</summary>
public sealed partial class Migrate
{
    public void MigrateScript(string file)
    {
        // A missing or undecodable version counts as 0.0 and is converted too, while 1.4.10 is
        // skipped.
        if (VersionFromFile(file) < v1410) MigrateScriptTo1410(file);
    }

    /// <summary>Migrates all scripts, even those of levels and blocks whose migration has failed. These may still be loadable.</summary>
    private void MigrateScripts()
    {
        foreach (var root in CampaignRoots) TryMigrateEach("campaign", root, fs.Folders, MigrateScriptsOfCampaign);
        TryMigrateEach("block", UserBlocks, fs.Folders, MigrateScriptsOfBlock);
    }

    private void MigrateScriptTo1410(string file)
    {
        // The script is in the folder "scripts" of its level or block.
        var owner = Path.GetFullPath(Path.Combine(file, "..", ".."));
        var old = ReadOld<GraphData_1_4_9>(owner, Read(file));
        // Runs only when the list is built below, still before the write, so a node that throws
        // leaves the old file in place.
        var nodes = old.Nodes.OfType<NodeData_1_4_9>().Select(node => node.create());
        fs.Write(file, Encode(new Script { Nodes = [.. nodes], Version = v1410 }));
    }

    private void MigrateScriptsOfCampaign(string folder) => TryMigrateEach("misc level", folder, fs.Folders, MigrateScriptsOfLevel);

    private void MigrateScriptsOfLevel(string folder)
    {
        // Without a level file, the folder's blocks are skipped too.
        if (!Holds(folder, LevelFile)) return;
        MigrateScriptsIn(folder);
        var blocks = Path.Combine(folder, "blocks");
        if (IsFolder(blocks)) TryMigrateEach("block", blocks, fs.Folders, MigrateScriptsOfBlock);
    }

    private void MigrateScriptsOfBlock(string folder)
    {
        if (Holds(folder, BlockFile)) MigrateScriptsIn(folder);
    }

    /// <summary>
    /// Scripts must lie directly in "scripts", because MigrateScriptTo1410 finds the owner two
    /// steps above the file.
    /// </summary>
    private void MigrateScriptsIn(string owner)
    {
        var folder = Path.Combine(owner, "scripts");
        if (IsFolder(folder)) TryMigrateEach("script", folder, fs.Files, MigrateScript);
    }

    private bool IsFolder(string path) => fs.KindOf(path) == EntryKind.Folder;
}
