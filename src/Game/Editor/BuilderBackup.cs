using System.Globalization;
using System.Text.RegularExpressions;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Input;

namespace Rollendra.Game.Editor;

/// <summary>Keeps the open section every few minutes in a folder beside it, as far as it has changed.</summary>
public sealed partial class BuilderBackup : Component
{
    /// <summary>Whatever is typed into the options, not every frame is written.</summary>
    private const float ShortestInterval = 1;

    private BuilderManager manager = null!;
    private Storage? storage;
    private string localPath = "";
    private double lastAutoSave;

    public string backupPath => localPath == "" ? PrefabManipulation.BackupFolder : $"{localPath}/{PrefabManipulation.BackupFolder}";

    /// <summary>The backups with their times in Unix seconds, the newest first.</summary>
    public List<(string Path, long Number)> Revisions => storage is null ? [] :
    [
        .. storage.Files(backupPath)
            .Select(path => (Path: path, Match: backupFileFormat.Match(Path.GetFileName(path))))
            .Where(file => file.Match.Success)
            .Select(file => (file.Path, Number: long.TryParse(file.Match.Value, CultureInfo.InvariantCulture, out var time) ? time : 0))
            .OrderByDescending(revision => revision.Number),
    ];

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

    /// <summary>No section is open any longer.</summary>
    public void Stop() => storage = null;

    public void Save()
    {
        if (storage is null) return;

        storage.Write(NewPath(), manager.CurrentSnapshot());
        if (Revisions is [var newest, var before, ..] && AreEqual(newest.Path, before.Path)) storage.Delete(newest.Path);
    }

    /// <summary>
    /// Keeps a tree that is about to be replaced, unless some backup holds it: who tries one after the other must not push out the oldest.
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
    /// Makes a backup now, unless they are switched off: at each interval, and before much work is given up at one stroke.
    /// </summary>
    public void Keep()
    {
        if (storage is not { Writeable: true } || !manager.IsLoaded || !Settings.AutoSave) return;

        // One that fails is tried again at the next interval, not in every frame.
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

    /// <summary>Later than all others, also within one second or once the clock was set back, for the earliest are deleted.</summary>
    private string NewPath()
    {
        var time = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
        if (Revisions is [var newest, ..]) time = Math.Max(time, newest.Number + 1);
        return string.Create(CultureInfo.InvariantCulture, $"{backupPath}/backup_{time}.json");
    }

    protected override void Awake() => Application.Terminated += KeepUnsaved;

    protected override void OnDestroy() => Application.Terminated -= KeepUnsaved;

    protected override void Update()
    {
        if (Clock.RealTime >= lastAutoSave + MathF.Max(Settings.AutoSaveMinutes * 60, ShortestInterval)) Keep();
    }

    /// <summary>Nobody can be asked, so this is no matter of options. Older backups go when the next one is made.</summary>
    private void KeepUnsaved()
    {
        if (storage is { Writeable: true } && manager.isUnsaveChanged()) Save();
    }
}
