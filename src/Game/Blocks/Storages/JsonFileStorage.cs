using System.Text.RegularExpressions;
using Newtonsoft.Json;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>A folder on disk that is read and written: the user's levels, blocks and campaigns.</summary>
public sealed class JsonFileStorage : Storage
{
    /// <summary>Drafts of files that a crash left unfinished.</summary>
    private static readonly Regex unfinishedFile = new(@"\.new$");

    /// <summary>Remains of deleted folders. The digits tell them from an author's level that is called "Castle.new".</summary>
    private static readonly Regex deletedFolder = new(@"[0-9a-f]{32}\.new$");

    private readonly Regex[] ignore;

    /// <param name="ignore">Patterns for names of files that are never listed.</param>
    public JsonFileStorage(string rootPath, params string[] ignore)
    {
        Root = Normalize(Path.GetFullPath(rootPath)).TrimEnd('/') + "/";
        this.ignore = [.. ignore.Select(pattern => new Regex(pattern)), unfinishedFile];
    }

    public string Root { get; }
    public bool Writeable => true;
    public bool Custom { get; set; } = true;

    public T? Read<T>(string path) =>
        BoundedJsonReader.Read<T>(new StreamReader(PlainFile.Open(RecordFile(path))), JsonProfiles.Catalogue(), LevelSizeCheck.MaxValues);

    public byte[] Read(string path) => PlainFile.Read(FullPath(path));

    public void Write<T>(string path, T content) => SafeFile.Write(RecordFile(path), stream =>
    {
        using var writer = new StreamWriter(stream, bufferSize: 1 << 16, leaveOpen: true);
        JsonSerializer.Create(JsonProfiles.Catalogue()).Serialize(writer, content, typeof(T));
    });

    public void Delete(string path)
    {
        var folder = FullPath(path);
        if (Directory.Exists(folder)) DeleteFolder(folder);
        else if (File.Exists(RecordFile(path))) File.Delete(RecordFile(path));
    }

    public void Move(string path, string to)
    {
        // If possible, the folder is moved in one step, so that a crash can't leave it half moved.
        var target = FullPath(to);
        if (Directory.Exists(target) || !Directory.Exists(Path.GetDirectoryName(target))) Utils.MoveDirectory(FullPath(path), target);
        else Directory.Move(FullPath(path), target);
    }

    public List<string> Files(string path) => List(path, Directory.EnumerateFiles)
        .FindAll(file => !ignore.Any(pattern => pattern.IsMatch(Path.GetFileName(file))));

    public List<string> Dirs(string path) => List(path, Directory.EnumerateDirectories).FindAll(folder => !deletedFolder.IsMatch(folder));

    public Texture2D? ReadTexture(string? path)
    {
        if (path == null || !File.Exists(FullPath(path))) return null;
        var bytes = Read(path);
        if (bytes.Length == 0) return null;
        var pixels = Texture2D.PixelsInImage(bytes);
        if (!LevelBudget.Current.AllowsOrReports(BudgetKind.Pixels, pixels, path)) throw TooLarge(path);
        var texture = Texture2D.FromImage(bytes) ?? throw new InvalidDataException($"[{path}] {Texture2D.FaultOf(bytes)}");
        LevelBudget.Current.Reserve(texture, BudgetKind.Pixels, pixels);
        return texture;
    }

    public void WriteTexture(string path, Texture2D texture) =>
        SafeFile.Write(FullPath(path), Path.GetExtension(path) == ".jpg" ? texture.ToJpg() : texture.ToPng());

    /// <summary>Reads a sound if the level's budget has room for it. Returns null if there is no such file.</summary>
    public async Task<AudioClip?> ReadAudioClip(string? path)
    {
        if (path == null || !File.Exists(FullPath(path))) return null;
        var length = PlainFile.Length(FullPath(path));
        if (length == 0) throw new InvalidDataException("It is empty.");

        // Many sounds are read at once, so each reserves its room first. Its file stays in memory too, so that decides the least amount.
        const int bytesPerSample = 2;
        var minSamples = length / bytesPerSample;
        var budget = LevelBudget.Current;
        var soundBeingRead = new SoundBeingRead();
        if (!budget.TryReserve(soundBeingRead, BudgetKind.Samples, minSamples, path)) throw TooLarge(path);
        try
        {
            // Always continues later, even if the file has been read already. Otherwise chance would decide in which frame a level begins.
            var clip = await AudioFiles.ReadAsync(FullPath(path))
                .ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.ForceYielding);
            budget.GiveBack(soundBeingRead, BudgetKind.Samples);
            var samples = Math.Max((double)clip.Frames * clip.Channels, minSamples);
            return budget.TryReserve(clip, BudgetKind.Samples, samples, path) ? clip : throw TooLarge(path);
        }
        finally
        {
            EngineObject.DestroyNow(soundBeingRead);
        }
    }

    private static InvalidDataException TooLarge(string path) => new($"[{path}] makes the level too large.");

    /// <summary>Renames the folder first, so that it disappears in one step: a half-deleted folder would be of no use.</summary>
    private static void DeleteFolder(string folder)
    {
        var renamed = Path.Combine(Path.GetDirectoryName(folder)!, $"{Guid.NewGuid():N}.new");
        Directory.Move(folder, renamed);
        try
        {
            Directory.Delete(renamed, recursive: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"[{renamed}] is left over: {error.Message}");
        }
    }

    /// <summary>Sorted by name, since the order in which file systems list entries isn't reliable.</summary>
    private List<string> List(string path, Func<string, IEnumerable<string>> enumerate)
    {
        var folder = path == "" ? Root : FullPath(path);
        if (!Directory.Exists(folder)) return [];
        return [.. enumerate(folder).Select(entry => Normalize(entry)[Root.Length..]).Where(IsReachable).Order(StringComparer.Ordinal)];
    }

    /// <summary>Linux allows a backslash in a name, but in a path it separates folders, so that file could never be opened.</summary>
    private static bool IsReachable(string path)
    {
        if (!path.Contains('\\')) return true;
        EngineLog.Warning($"[{path}] is left out: there is a backslash in its name.");
        return false;
    }

    /// <summary>The full path of a record, whose path may leave out ".json".</summary>
    private string RecordFile(string path)
    {
        var file = FullPath(path);
        return Path.HasExtension(file) ? file : FullPath(path + ".json");
    }

    /// <summary>
    /// The full path. Throws if it isn't inside the root, since paths also come from other people's files. The root itself is refused too,
    /// so that it can't be replaced or deleted.
    /// </summary>
    private string FullPath(string path) => Normalize(SafePath.ReallyInside(Root, path));

    private static string Normalize(string path) => path.Replace(Path.DirectorySeparatorChar, '/');

    /// <summary>Owns a sound's share of the budget while the sound is being read.</summary>
    private sealed class SoundBeingRead : EngineObject;
}
