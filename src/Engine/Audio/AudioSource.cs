using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Audio;

/// <summary>
/// Plays a clip, equally loud everywhere or from its object's position. The playback position depends on real time alone, so it is the
/// same with and without a sound device.
/// </summary>
public sealed class AudioSource : Component
{
    private readonly List<Voice> beside = [];
    private Voice? own;
    private AudioClip? chosen;
    private double pausedAt;

    /// <summary>Set when the object is only there for one sound.</summary>
    private bool endsItsObject;

    public AudioClip? Clip;
    public MixerGroup? Group;
    public bool Loop;
    public bool PlayOnAwake;
    public bool Mute;

    /// <summary>From 0 to 1.</summary>
    public float Volume = 1;

    /// <summary>How fast the clip plays: 2 is twice as fast and an octave higher.</summary>
    public float Pitch = 1;

    /// <summary>0 plays equally loud everywhere, 1 from the object's position.</summary>
    public float SpatialBlend;

    /// <summary>Up to this distance, a sound keeps its full volume. Beyond, it fades until it is silent at the largest distance.</summary>
    public float MinDistance = 1;
    public float MaxDistance = 500;

    /// <summary>In hertz; higher frequencies are damped. By default the filter is off.</summary>
    public float LowPass = 22000;

    /// <summary>The group of all sources without one of their own, so that the volume settings apply to every sound.</summary>
    public static MixerGroup? DefaultGroup { get; set; }

    public bool IsPlaying => own != null;

    /// <summary>In seconds from the clip's beginning.</summary>
    public float Time
    {
        get => (float)Math.Max(0, own?.Time ?? pausedAt);
        set
        {
            if (own == null) pausedAt = value;
            else Begin(value);
        }
    }

    /// <summary>Plays a clip at a position, on an object of its own. Unless the clip loops, the object is destroyed at its end.</summary>
    public static AudioSource PlayAt(AudioClip clip, Vector3 position, float volume = 1, MixerGroup? group = null, float pitch = 1,
        bool loop = false, float spatialBlend = 1, float minDistance = 1, float maxDistance = 500, float delay = 0)
    {
        var place = new SceneObject("Play One Shot");
        place.Transform.Position = position;
        var source = place.AddComponent<AudioSource>();
        source.Clip = clip;
        source.Group = group;
        source.Volume = volume;
        source.Pitch = pitch;
        source.Loop = loop;
        source.SpatialBlend = spatialBlend;
        source.MinDistance = minDistance;
        source.MaxDistance = maxDistance;
        source.PlayDelayed(delay);
        source.endsItsObject = !loop;
        source.EndObject();
        return source;
    }

    /// <summary>Goes on after a pause, else starts the clip from its beginning.</summary>
    public void Play() => Begin(pausedAt);

    public void PlayDelayed(float seconds) => Begin(-seconds * Speed);

    public void Pause()
    {
        if (own == null) return;
        pausedAt = own.Time;
        own.Stop();
        own = null;
    }

    public void Stop()
    {
        foreach (var voice in beside) voice.Stop();
        beside.Clear();
        own?.Stop();
        own = null;
        pausedAt = 0;
    }

    /// <summary>Plays a clip once beside the source's own.</summary>
    public void PlayOneShot(AudioClip clip, float volume = 1)
    {
        if (!Running || clip == null || IsSkipped(clip)) return;
        beside.Add(Start(clip, 0, volume));
    }

    protected override void OnEnable()
    {
        if (PlayOnAwake) Play();
    }

    protected override void OnDisable() => Stop();

    private float Speed => Pitch > 0 ? Math.Min(Pitch, 100) : 0;

    /// <summary>
    /// While game time is skipped, clips that would end within the skipped time aren't played; otherwise they would all be heard at once.
    /// </summary>
    private static bool IsSkipped(AudioClip clip) => clip.Length < App.TimeSkip.Left;

    private void Begin(double at)
    {
        own?.Stop();
        own = null;
        pausedAt = 0;
        if (!Running || Clip == null || !Loop && IsSkipped(Clip)) return;
        chosen = Clip;
        own = Start(Clip, at < Clip.Length ? at : 0, 1);
    }

    private Voice Start(AudioClip clip, double at, float volume)
    {
        var voice = Mixer.NewVoice(clip.Next(), at, volume);
        Steer(voice, loop: false);
        AudioScene.Add(this, voice);
        return voice;
    }

    /// <summary>Called once a frame while something plays. Returns false when nothing plays any more.</summary>
    internal bool Advance(float seconds)
    {
        // The clip was exchanged, so the old one stops.
        if (own != null && !ReferenceEquals(chosen, Clip))
        {
            own.Stop();
            own = null;
        }

        if (own != null)
        {
            Steer(own, Loop);
            if (!own.Advance(seconds)) own = null;
        }

        for (var i = beside.Count - 1; i >= 0; i--)
        {
            Steer(beside[i], loop: false);
            if (!beside[i].Advance(seconds)) beside.RemoveAt(i);
        }

        EndObject();
        return own != null || beside.Count > 0;
    }

    private void EndObject()
    {
        if (endsItsObject && own == null) DestroyLater(SceneObject);
    }

    private void Steer(Voice voice, bool loop)
    {
        var volume = Mute || !(Volume > 0) ? 0 : Math.Min(Volume, 1) * voice.Volume * ((Group ?? DefaultGroup)?.Gain ?? 1);
        var (left, right) = Hearing.Ears(this);
        voice.Steer(volume * left, volume * right, Speed, LowPass, loop);
    }
}
