using Rollendra.Engine.Audio;

namespace Rollendra.Game.Core;

/// <summary>Loads the sounds that ship with the game. Frequent sounds have several variants, to be less repetitive.</summary>
public static class Sounds
{
    private static readonly Dictionary<string, AudioClip> loaded = [];
    private static readonly Lazy<Dictionary<string, string>> pathsByName = new(FindFiles);

    /// <summary>
    /// Returns the sound from any subfolder. For example, "bumper" is either the file "bumper.ogg" or the variants "bumper-1.ogg",
    /// "bumper-2.ogg" and so on.
    /// </summary>
    public static AudioClip Find(string name)
    {
        if (loaded.TryGetValue(name, out var clip) && clip.IsAlive) return clip;

        // For a missing sound, Load logs an error with the file name and returns silence.
        var path = pathsByName.Value.GetValueOrDefault(name, name + ".ogg");
        var variants = Variants(name);
        clip = variants.Length > 0 ? new AudioClip(name, variants) : AudioFiles.Load(path);
        loaded[name] = clip;
        return clip;
    }

    /// <summary>Returns the separate variants of a sound, for callers that choose one themselves.</summary>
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
