using Rollendra.Engine.Audio;

namespace Rollendra.Game.Core;

/// <summary>The sounds that ship with the game. Those that are heard often exist in several variants, which take turns.</summary>
public static class Sounds
{
    private static readonly Dictionary<string, AudioClip> loaded = [];
    private static readonly Lazy<Dictionary<string, string>> pathsByName = new(FindFiles);

    /// <summary>
    /// The sound "bumper" is "bumper.ogg", or "bumper-1.ogg", "bumper-2.ogg" and so on, whichever folder of sounds it lies in.
    /// </summary>
    public static AudioClip Find(string name)
    {
        if (loaded.TryGetValue(name, out var clip) && clip.IsAlive) return clip;

        var variants = Variants(name);
        if (variants.Length > 0) clip = new AudioClip(name, variants);
        else clip = AudioFiles.Load(pathsByName.Value.GetValueOrDefault(name, name + ".ogg"));
        loaded[name] = clip;
        return clip;
    }

    /// <summary>The single variants of a sound, for callers that choose one themselves.</summary>
    public static AudioClip[] Variants(string name)
    {
        var found = new List<AudioClip>();
        while (pathsByName.Value.TryGetValue($"{name}-{found.Count + 1}", out var path)) found.Add(AudioFiles.Load(path));
        return [.. found];
    }

    private static Dictionary<string, string> FindFiles()
    {
        var found = new Dictionary<string, string>();
        var folder = new DirectoryInfo(Path.Combine(Application.AssetsFolder, "sounds"));
        if (!folder.Exists) return found;
        foreach (var file in folder.EnumerateFiles("*.ogg", SearchOption.AllDirectories))
            found[Path.GetFileNameWithoutExtension(file.Name)] = file.FullName;
        return found;
    }
}
