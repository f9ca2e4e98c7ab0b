using System.Globalization;
using System.Text.RegularExpressions;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Input;

namespace Rollendra.Game.Editor;

/// <summary>Every few minutes, backs up the open section (the level or a group) into a subfolder, if it has changed.</summary>
public sealed partial class BuilderBackup : Component
{
    /// <summary>Minimum time between automatic backups, in seconds. Prevents a backup in every frame if the option is 0 minutes.</summary>
    private const float MinInterval = 1;

    private BuilderManager manager = null!;
    private Storage? storage;
    private string localPath = "";
    private double lastAutoSave;

    public string backupPath => localPath == "" ? PrefabManipulation.BackupFolder : $"{localPath}/{PrefabManipulation.BackupFolder}";

    /// <summary>Paths of the backups, newest first. The number in each file's name is the Unix time at which it was made.</summary>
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

                // A file that somebody renamed may have more digits than a long can hold. It's listed as the oldest.
                var fitsLong = long.TryParse(match.Value, CultureInfo.InvariantCulture, out var unixTime);
                revisions.Add((path, fitsLong ? unixTime : 0));
            }

            return [.. revisions.OrderByDescending(revision => revision.Number)];
        }
    }

    private static BackupSettings Settings => Context.Settings.BuilderSettings.Backup;

    [GeneratedRegex(@"(?<=backup_)\d+(?=.json)")]
    private static partial Regex backupFileFormat { get; }

    /// <summary>Starts backing up a section. Called when the section is opened.</summary>
    /// <param name="localPath">The section's folder in the storage.</param>
    public void Setup(BuilderManager manager, Storage storage, string localPath)
    {
        this.manager = manager;
        this.storage = storage.Direct;
        this.localPath = localPath;
        lastAutoSave = Clock.RealTime;
    }

    public void Stop() => storage = null;

    public void Save()
    {
        if (storage is null) return;

        storage.Write(NewPath(), manager.CurrentSnapshot());

        // Drop the new backup if nothing has changed since the previous one.
        if (Revisions is [var newest, var previous, ..] && AreEqual(newest.Path, previous.Path)) storage.Delete(newest.Path);
    }

    /// <summary>Backs up the given blocks, unless there is an identical backup. Duplicates would push out the oldest backups.</summary>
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

    /// <summary>Makes a backup, unless backups are disabled. Called at regular intervals, and before work is discarded.</summary>
    public void BackUpNow()
    {
        if (storage is not { Writeable: true } || !manager.IsLoaded || !Settings.AutoSave) return;

        // Set this first: if the backup fails, the next attempt is made after the interval and not in the next frame.
        lastAutoSave = Clock.RealTime;
        manager.LogException(SaveAndDeleteOldRevisions, "Backup Failed");

        void SaveAndDeleteOldRevisions()
        {
            Save();
            DeleteOldRevisions();
        }
    }

    private bool AreEqual(string path, string other) => storage!.Read(path).AsSpan().SequenceEqual(storage.Read(other));

    private string NewPath()
    {
        var time = DateTimeOffset.UtcNow.ToUnixTimeSeconds();

        // If the system clock was set back, the new backup must still get the latest time, because the oldest ones are deleted.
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
    /// Called when the operating system terminates the game. The user can't be asked to save any more, so this makes a backup even if
    /// backups are disabled. It leaves it to the next <see cref="BackUpNow"/> to delete old ones.
    /// </summary>
    private void BackUpUnsavedChanges()
    {
        if (storage is { Writeable: true } && manager.isUnsaveChanged()) Save();
    }
}
