using Rollendra.Engine.Audio;
using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Plays one of the level's own sounds from a block: from the start, or when a trigger fires.</summary>
public sealed class SoundClip : Component
{
    [Stored] private AudioSource? source;

    /// <summary>Path of the sound in the block's own resources. If it isn't there, the level's resources are used.</summary>
    [BuilderField(Modifier = AttributeModifier.ResourcePath | AttributeModifier.ResourceAudio)]
    [field: Stored] public string? Path { get; set; }

    [BuilderField][field: Stored] public bool PlayOnAwake { get; set; } = true;
    [BuilderField][field: Stored] public bool Loop { get; set; }
    [BuilderField][field: Stored] public float Volume { get; set; } = 1;
    [BuilderField][field: Stored] public float Pitch { get; set; } = 1;

    /// <summary>0 sounds the same everywhere, 1 comes from the block.</summary>
    [BuilderField][field: Stored] public float SpatialBlend { get; set; }

    [BuilderField] public void Play() => source?.Play();

    /// <summary>Plays the sound from the beginning, even after a pause.</summary>
    [BuilderField]
    public void PlayOnShot()
    {
        source?.Stop();
        source?.Play();
    }

    [BuilderField] public void Pause() => source?.Pause();

    protected override void Start()
    {
        source ??= SceneObject.AddComponent<AudioSource>();
        if (!string.IsNullOrEmpty(Path)) Load(source, Path).Forget();
    }

    /// <summary>Looks for the sound in the block's own resources first, and then in the level's.</summary>
    private async Task Load(AudioSource speaker, string path)
    {
        try
        {
            var ownResources = GetComponent<BlockContext>()?.ResourceManager;
            var levelResources = LevelSession.Settings.Level?.ResourceManager;
            var clip = await Read(ownResources, path);
            if (clip is null && levelResources != ownResources) clip = await Read(levelResources, path);
            if (clip is null) throw new FileNotFoundException();
            if (speaker.IsAlive) SetUp(speaker, clip);
        }
        catch (Exception error)
        {
            EngineLog.Error($"Cannot load resource at path: {path} ({error.Message})", SceneObject);
        }
    }

    private static Task<AudioClip?> Read(ResourceManager? resources, string path) =>
        resources?.SoundStorage.Read(resources.Confine(path)) ?? Task.FromResult<AudioClip?>(null);

    private void SetUp(AudioSource speaker, AudioClip clip)
    {
        speaker.Clip = clip;
        speaker.RouteToEffects();
        speaker.Loop = Loop;
        speaker.Volume = Math.Clamp(Volume, 0, 1);
        speaker.Pitch = Pitch;
        speaker.SpatialBlend = Math.Clamp(SpatialBlend, 0, 1);

        // If the block is hidden now, the sound begins when it is shown.
        speaker.PlayOnAwake = PlayOnAwake;
        if (PlayOnAwake) speaker.Play();
    }
}
