using System.Text.RegularExpressions;
using Newtonsoft.Json;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>A folder on disk that is read and written: the user's levels, blocks and campaigns.</summary>
public sealed class JsonFileStorage : Storage
{
    /// <summary>Matches files that were not completely written because of a crash.</summary>
    private static readonly Regex unfinishedFile = new(@"\.new$");

    /// <summary>Matches folders that were not completely deleted. The digits distinguish them from a level called "Castle.new".</summary>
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
        // Moves the folder in one step if possible, so that a crash can't leave it half moved.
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

    /// <summary>Loads a sound if the level's budget allows it. Returns null if the file doesn't exist.</summary>
    public async Task<AudioClip?> ReadAudioClip(string? path)
    {
        if (path == null || !File.Exists(FullPath(path))) return null;
        var length = PlainFile.Length(FullPath(path));
        if (length == 0) throw new InvalidDataException("It is empty.");

        // Sounds are loaded in parallel, so each reserves its budget before it is read. The number of samples isn't known yet, so use the
        // size of the file. That is also the minimum afterwards, because the file stays in memory too.
        const int bytesPerSample = 2;
        var minSamples = length / bytesPerSample;
        var budget = LevelBudget.Current;
        var soundBeingRead = new SoundBeingRead();
        if (!budget.TryReserve(soundBeingRead, BudgetKind.Samples, minSamples, path)) throw TooLarge(path);
        try
        {
            // Never continues synchronously, even if the file is already read. Otherwise, timing would decide when a level begins.
            var clip = await AudioFiles.ReadAsync(FullPath(path))
                .ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.ForceYielding);
            budget.Release(soundBeingRead, BudgetKind.Samples);
            var samples = Math.Max((double)clip.Frames * clip.Channels, minSamples);
            return budget.TryReserve(clip, BudgetKind.Samples, samples, path) ? clip : throw TooLarge(path);
        }
        finally
        {
            EngineObject.DestroyNow(soundBeingRead);
        }
    }

    private static InvalidDataException TooLarge(string path) => new($"[{path}] makes the level too large.");

    /// <summary>Renames the folder before deleting it, so that an interrupted deletion doesn't leave an incomplete level.</summary>
    private static void DeleteFolder(string folder)
    {
        // Folders with such names are ignored, see deletedFolder.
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

    /// <summary>Linux allows backslashes in names. They are path separators here, so such a file could never be opened.</summary>
    private static bool IsReachable(string path)
    {
        if (!path.Contains('\\')) return true;
        EngineLog.Warning($"[{path}] is left out: there is a backslash in its name.");
        return false;
    }

    /// <summary>Returns the full path of a record. The extension ".json" may be omitted.</summary>
    private string RecordFile(string path)
    {
        var file = FullPath(path);
        return Path.HasExtension(file) ? file : FullPath(path + ".json");
    }

    /// <summary>
    /// Returns the full path. Throws if it isn't inside the root, since paths may come from downloaded files. The root itself is rejected
    /// too, so that it can't be replaced or deleted.
    /// </summary>
    private string FullPath(string path) => Normalize(SafePath.RequireInsideWithoutLinks(Root, path));

    private static string Normalize(string path) => path.Replace(Path.DirectorySeparatorChar, '/');

    /// <summary>Owns the reserved budget while a sound is loaded.</summary>
    private sealed class SoundBeingRead : EngineObject;
}
