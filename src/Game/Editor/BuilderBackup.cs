using System.Globalization;
using System.Text.RegularExpressions;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Input;

namespace Rollendra.Game.Editor;

/// <summary>Every few minutes, backs up the open section (the level or a group) into a subfolder, if it has changed.</summary>
public sealed partial class BuilderBackup : Component
{
    /// <summary>In seconds. Even if the options say 0 minutes, there must not be a backup in every frame.</summary>
    private const float MinInterval = 1;

    private BuilderManager manager = null!;
    private Storage? storage;
    private string localPath = "";
    private double lastAutoSave;

    public string backupPath => localPath == "" ? PrefabManipulation.BackupFolder : $"{localPath}/{PrefabManipulation.BackupFolder}";

    /// <summary>The backups with their times in Unix seconds, the newest first.</summary>
    public List<(string Path, long Number)> Revisions
    {
        get
        {
            if (storage is null) return [];

            var revisions = new List<(string Path, long Number)>();
            foreach (var path in storage.Files(backupPath))
            {
                var match = backupFileFormat.Match(Path.GetFileName(path));
                if (!match.Success) continue;

                var isTime = long.TryParse(match.Value, CultureInfo.InvariantCulture, out var time);
                revisions.Add((path, isTime ? time : 0));
            }

            return [.. revisions.OrderByDescending(revision => revision.Number)];
        }
    }

    private static BackupSettings Settings => Context.Settings.BuilderSettings.Backup;

    [GeneratedRegex(@"(?<=backup_)\d+(?=.json)")]
    private static partial Regex backupFileFormat { get; }

    /// <param name="localPath">The section's folder in the storage.</param>
    public void Setup(BuilderManager manager, Storage storage, string localPath)
    {
        this.manager = manager;
        this.storage = storage.Direct;
        this.localPath = localPath;
        lastAutoSave = Clock.RealTime;
    }

    /// <summary>Call it when the section is closed.</summary>
    public void Stop() => storage = null;

    public void Save()
    {
        if (storage is null) return;

        storage.Write(NewPath(), manager.CurrentSnapshot());

        // If nothing has changed since the last backup, the new one isn't needed.
        if (Revisions is [var newest, var previous, ..] && AreEqual(newest.Path, previous.Path)) storage.Delete(newest.Path);
    }

    /// <summary>
    /// Backs up a tree that is about to be replaced, unless a backup already holds it. Otherwise an author who tries out one backup after
    /// another would push out the oldest ones.
    /// </summary>
    public void SaveIfNew(TreeNode<SerializedBlock> tree)
    {
        if (storage is null) return;

        var path = NewPath();
        storage.Write(path, tree);
        if (Revisions.Exists(other => other.Path != path && AreEqual(other.Path, path))) storage.Delete(path);
    }

    public void DeleteOldRevisions()
    {
        foreach (var (path, _) in Revisions.Skip(Settings.Revisions)) storage!.Delete(path);
    }

    public TreeNode<SerializedBlock> LoadBackup(string path) =>
        storage!.Read<TreeNode<SerializedBlock>>(path) ?? throw new InvalidDataException($"[{path}] holds no blocks.");

    /// <summary>
    /// Makes a backup now, unless backups are switched off. Called at each interval, and before an action that discards much work at once.
    /// </summary>
    public void BackUpNow()
    {
        if (storage is not { Writeable: true } || !manager.IsLoaded || !Settings.AutoSave) return;

        // Set first, so that a backup that fails is tried again at the next interval and not in every frame.
        lastAutoSave = Clock.RealTime;
        manager.LogException(
            () =>
            {
                Save();
                DeleteOldRevisions();
            },
            "Backup Failed");
    }

    private bool AreEqual(string path, string other) => storage!.Read(path).AsSpan().SequenceEqual(storage.Read(other));

    /// <summary>
    /// The path for a new backup. Its time is later than that of all others, even if the clock was set back, because the oldest are
    /// deleted.
    /// </summary>
    private string NewPath()
    {
        var time = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
        if (Revisions is [var newest, ..]) time = Math.Max(time, newest.Number + 1);
        return string.Create(CultureInfo.InvariantCulture, $"{backupPath}/backup_{time}.json");
    }

    protected override void Awake() => Application.Terminated += BackUpUnsavedChanges;

    protected override void OnDestroy() => Application.Terminated -= BackUpUnsavedChanges;

    protected override void Update()
    {
        if (Clock.RealTime >= lastAutoSave + MathF.Max(Settings.AutoSaveMinutes * 60, MinInterval)) BackUpNow();
    }

    /// <summary>
    /// When the system ends the program, nobody can be asked to save, so this makes a backup even if backups are switched off. Surplus
    /// backups are deleted when the next one is made.
    /// </summary>
    private void BackUpUnsavedChanges()
    {
        if (storage is { Writeable: true } && manager.isUnsaveChanged()) Save();
    }
}
