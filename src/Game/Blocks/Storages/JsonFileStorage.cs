using System.Text.RegularExpressions;
using Newtonsoft.Json;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>A folder on disk that is read and written: the user's levels, blocks and campaigns.</summary>
public sealed class JsonFileStorage : Storage
{
    /// <summary>Drafts of files that a crash left unfinished.</summary>
    private static readonly Regex drafts = new(@"\.new$");

    /// <summary>Remains of deleted folders. The digits tell them from an author's level that is called "Castle.new".</summary>
    private static readonly Regex remains = new(@"[0-9a-f]{32}\.new$");

    private readonly Regex[] ignore;

    /// <param name="ignore">Patterns for names of files that are never listed.</param>
    public JsonFileStorage(string rootPath, params string[] ignore)
    {
        Root = Normalize(Path.GetFullPath(rootPath)).TrimEnd('/') + "/";
        this.ignore = [.. ignore.Select(pattern => new Regex(pattern)), drafts];
    }

    public string Root { get; }
    public bool Writeable => true;
    public bool Custom { get; set; } = true;

    public T? Read<T>(string path) =>
        BoundedJsonReader.Read<T>(new StreamReader(PlainFile.Open(RecordFile(path))), JsonProfiles.Catalogue(), LevelDoor.MostValues);

    public byte[] Read(string path) => PlainFile.Read(Inside(path));

    public void Write<T>(string path, T content) => SafeFile.Write(RecordFile(path), stream =>
    {
        using var writer = new StreamWriter(stream, bufferSize: 1 << 16, leaveOpen: true);
        JsonSerializer.Create(JsonProfiles.Catalogue()).Serialize(writer, content, typeof(T));
    });

    public void Delete(string path)
    {
        var place = Inside(path);
        if (Directory.Exists(place)) DeleteFolder(place);
        else if (File.Exists(RecordFile(path))) File.Delete(RecordFile(path));
    }

    public void Move(string path, string to)
    {
        // If possible, the folder is moved in one step, so that a crash can't leave it half moved.
        var target = Inside(to);
        if (Directory.Exists(target) || !Directory.Exists(Path.GetDirectoryName(target))) Utils.MoveDirectory(Inside(path), target);
        else Directory.Move(Inside(path), target);
    }

    public List<string> Files(string path) => List(path, Directory.EnumerateFiles)
        .FindAll(file => !ignore.Any(pattern => pattern.IsMatch(Path.GetFileName(file))));

    public List<string> Dirs(string path) => List(path, Directory.EnumerateDirectories).FindAll(folder => !remains.IsMatch(folder));

    public Texture2D? ReadTexture(string? path)
    {
        if (path == null || !File.Exists(Inside(path))) return null;
        var bytes = Read(path);
        if (bytes.Length == 0) return null;
        var pixels = Texture2D.PixelsInImage(bytes);
        if (!LevelBudget.Current.Allows(BudgetKind.Pixels, pixels, path)) throw NoRoom(path);
        var texture = Texture2D.FromImage(bytes) ?? throw new InvalidDataException($"[{path}] {Texture2D.FaultOf(bytes)}");
        LevelBudget.Current.Draw(texture, BudgetKind.Pixels, pixels);
        return texture;
    }

    public void WriteTexture(string path, Texture2D texture) =>
        SafeFile.Write(Inside(path), Path.GetExtension(path) == ".jpg" ? texture.ToJpg() : texture.ToPng());

    public async Task<AudioClip?> ReadAudioClip(string? path)
    {
        if (path == null || !File.Exists(Inside(path))) return null;
        var length = PlainFile.Length(Inside(path));
        if (length == 0) throw new InvalidDataException("It is empty.");

        // Many sounds are read at once, so each reserves its room first. The file stays in memory: two bytes of it count as one sample.
        var budget = LevelBudget.Current;
        var reading = new Reading();
        if (!budget.TryDraw(reading, BudgetKind.Samples, length / 2, path)) throw NoRoom(path);
        try
        {
            // Always continues later, even if the file has been read already. Otherwise chance would decide in which frame a level begins.
            var clip = await AudioFiles.ReadAsync(Inside(path))
                .ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.ForceYielding);
            budget.GiveBack(reading, BudgetKind.Samples);
            var samples = Math.Max((double)clip.Frames * clip.Channels, length / 2);
            return budget.TryDraw(clip, BudgetKind.Samples, samples, path) ? clip : throw NoRoom(path);
        }
        finally
        {
            EngineObject.DestroyNow(reading);
        }
    }

    private static InvalidDataException NoRoom(string path) => new($"[{path}] makes the level too large.");

    /// <summary>Renames the folder first, so that it disappears in one step: a half-deleted folder would be of no use.</summary>
    private static void DeleteFolder(string place)
    {
        var doomed = Path.Combine(Path.GetDirectoryName(place)!, $"{Guid.NewGuid():N}.new");
        Directory.Move(place, doomed);
        try
        {
            Directory.Delete(doomed, recursive: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"[{doomed}] is left over: {error.Message}");
        }
    }

    /// <summary>Sorted by name, since the order in which file systems list entries isn't reliable.</summary>
    private List<string> List(string path, Func<string, IEnumerable<string>> read)
    {
        var folder = path == "" ? Root : Inside(path);
        if (!Directory.Exists(folder)) return [];
        return [.. read(folder).Select(entry => Normalize(entry)[Root.Length..]).Where(IsReachable).Order(StringComparer.Ordinal)];
    }

    /// <summary>Linux allows a backslash in a name, but in a path it separates folders, so that file could never be opened.</summary>
    private static bool IsReachable(string path)
    {
        if (!path.Contains('\\')) return true;
        EngineLog.Warning($"[{path}] is left out: there is a backslash in its name.");
        return false;
    }

    private string RecordFile(string path) => Inside(path) is var file && Path.HasExtension(file) ? file : Inside(path + ".json");

    /// <summary>
    /// The full path. Throws if it isn't inside the root, since paths also come from other people's files. The root itself is refused too,
    /// so that it can't be replaced or deleted.
    /// </summary>
    private string Inside(string path) => Normalize(SafePath.ReallyInside(Root, path));

    private static string Normalize(string path) => path.Replace(Path.DirectorySeparatorChar, '/');

    /// <summary>Owns a sound's share of the budget while the sound is being read.</summary>
    private sealed class Reading : EngineObject;
}
