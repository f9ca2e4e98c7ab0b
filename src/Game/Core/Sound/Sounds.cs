using Rollendra.Engine.Audio;

namespace Rollendra.Game.Core;

/// <summary>The sounds that ship with the game. Those that are heard often exist in several variants, which take turns.</summary>
public static class Sounds
{
    private static readonly Dictionary<string, AudioClip> known = [];

    private static string Folder => Path.Combine(Application.AssetsFolder, "sounds");

    /// <summary>The sound "bumper" is "bumper.ogg", or "bumper-1.ogg", "bumper-2.ogg" and so on.</summary>
    public static AudioClip Find(string name)
    {
        if (known.TryGetValue(name, out var clip) && clip.IsAlive) return clip;
        var variants = Variants(name);
        return known[name] = variants.Length == 0 ? AudioFiles.Load(Path.Combine(Folder, name + ".ogg")) : new AudioClip(name, variants);
    }

    /// <summary>The single variants, for those who choose themselves.</summary>
    public static AudioClip[] Variants(string name)
    {
        var found = new List<AudioClip>();
        while (Path.Combine(Folder, $"{name}-{found.Count + 1}.ogg") is var file && File.Exists(file)) found.Add(AudioFiles.Load(file));
        return [.. found];
    }
}
