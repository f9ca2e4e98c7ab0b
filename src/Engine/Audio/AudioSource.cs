using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Audio;

/// <summary>
/// Plays a clip, either everywhere at the same volume or from the object's position. The playback position follows real time, so it is the
/// same with and without a sound device.
/// </summary>
public sealed class AudioSource : Component
{
    private const float MaxSpeed = 100;

    private readonly List<Voice> oneShots = [];

    /// <summary>Plays <see cref="Clip"/>; null while the source is paused or stopped.</summary>
    private Voice? ownVoice;

    /// <summary>The value of <see cref="Clip"/> when <see cref="ownVoice"/> was started. Used to notice that it has changed.</summary>
    private AudioClip? startedClip;
    private double pausedAt;

    /// <summary>True for objects that <see cref="PlayAt"/> has created for one sound.</summary>
    private bool destroyObjectAtEnd;

    public AudioClip? Clip;
    public MixerGroup? Group;
    public bool Loop;
    public bool PlayOnAwake;
    public bool Mute;

    /// <summary>From 0 to 1.</summary>
    public float Volume = 1;

    /// <summary>How fast the clip plays: 2 is twice as fast and an octave higher.</summary>
    public float Pitch = 1;

    /// <summary>0 plays at the same volume everywhere, 1 from the object's position.</summary>
    public float SpatialBlend;

    /// <summary>Up to MinDistance, the sound has its full volume. It then fades, and is silent from MaxDistance on.</summary>
    public float MinDistance = 1;
    public float MaxDistance = 500;

    /// <summary>Cutoff frequency of the low-pass filter, in hertz. By default, the filter is off.</summary>
    public float LowPass = 22000;

    /// <summary>The group of sources that have none of their own. So the volume settings apply to every sound.</summary>
    public static MixerGroup? DefaultGroup { get; set; }

    public bool IsPlaying => ownVoice != null;

    /// <summary>In seconds from the clip's beginning.</summary>
    public float Time
    {
        get => (float)Math.Max(0, ownVoice?.Time ?? pausedAt);
        set
        {
            if (ownVoice == null) pausedAt = value;
            else Begin(value);
        }
    }

    /// <summary>
    /// Plays a clip at a position. Creates an object for it, which is destroyed at the end of the clip unless the clip loops.
    /// </summary>
    public static AudioSource PlayAt(AudioClip clip, Vector3 position, float volume = 1, MixerGroup? group = null, float pitch = 1,
        bool loop = false, float spatialBlend = 1, float minDistance = 1, float maxDistance = 500, float delay = 0)
    {
        var item = new SceneObject("Play One Shot");
        item.Transform.Position = position;
        var source = item.AddComponent<AudioSource>();
        source.Clip = clip;
        source.Group = group;
        source.Volume = volume;
        source.Pitch = pitch;
        source.Loop = loop;
        source.SpatialBlend = spatialBlend;
        source.MinDistance = minDistance;
        source.MaxDistance = maxDistance;
        source.PlayDelayed(delay);
        source.destroyObjectAtEnd = !loop;

        // PlayDelayed() starts nothing if the clip would end during a time skip.
        source.DestroyObjectIfDone();
        return source;
    }

    /// <summary>Continues after a pause, or starts the clip from its beginning.</summary>
    public void Play() => Begin(pausedAt);

    public void PlayDelayed(float seconds) => Begin(-seconds * Speed);

    public void Pause()
    {
        if (ownVoice == null) return;
        pausedAt = ownVoice.Time;
        ownVoice.Stop();
        ownVoice = null;
    }

    public void Stop()
    {
        foreach (var voice in oneShots) voice.Stop();
        oneShots.Clear();
        ownVoice?.Stop();
        ownVoice = null;
        pausedAt = 0;
    }

    /// <summary>Plays a clip once, in addition to the source's own clip.</summary>
    public void PlayOneShot(AudioClip clip, float volume = 1)
    {
        if (!Running || clip == null || EndsDuringTimeSkip(clip)) return;
        oneShots.Add(Start(clip, 0, volume));
    }

    protected override void OnEnable()
    {
        if (PlayOnAwake) Play();
    }

    protected override void OnDisable() => Stop();

    private float Speed => Pitch > 0 ? Math.Min(Pitch, MaxSpeed) : 0;

    /// <summary>Such clips aren't played. Otherwise, all sounds of the skipped time would be heard at once after the skip.</summary>
    private static bool EndsDuringTimeSkip(AudioClip clip) => clip.Length < App.TimeSkip.Left;

    /// <summary>Plays the source's own clip from the given second on, instead of what it has played so far.</summary>
    private void Begin(double start)
    {
        ownVoice?.Stop();
        ownVoice = null;
        pausedAt = 0;
        if (!Running || Clip == null || (!Loop && EndsDuringTimeSkip(Clip))) return;
        startedClip = Clip;
        ownVoice = Start(Clip, start < Clip.Length ? start : 0, volume: 1);
    }

    private Voice Start(AudioClip clip, double start, float volume)
    {
        var voice = Mixer.NewVoice(clip.ChooseVariant(), start, volume);
        AdjustVoice(voice, loop: false);
        AudioScene.Add(this, voice);
        return voice;
    }

    /// <summary>Called once per frame. Returns false when nothing is playing any more.</summary>
    internal bool Advance(float seconds)
    {
        // Stop the old clip if another one was assigned.
        if (ownVoice != null && !ReferenceEquals(startedClip, Clip))
        {
            ownVoice.Stop();
            ownVoice = null;
        }

        if (ownVoice != null)
        {
            AdjustVoice(ownVoice, Loop);
            if (!ownVoice.Advance(seconds)) ownVoice = null;
        }

        for (var i = oneShots.Count - 1; i >= 0; i--)
        {
            AdjustVoice(oneShots[i], loop: false);
            if (!oneShots[i].Advance(seconds)) oneShots.RemoveAt(i);
        }

        DestroyObjectIfDone();
        return ownVoice != null || oneShots.Count > 0;
    }

    private void DestroyObjectIfDone()
    {
        if (destroyObjectAtEnd && ownVoice == null) DestroyLater(SceneObject);
    }

    /// <summary>Updates a voice with the source's current settings and position.</summary>
    private void AdjustVoice(Voice voice, bool loop)
    {
        var gain = (Group ?? DefaultGroup)?.Gain ?? 1;
        var isSilent = Mute || !(Volume > 0);
        var volume = isSilent ? 0 : Math.Min(Volume, 1) * voice.Volume * gain;
        var (left, right) = Hearing.VolumesAtEars(this);
        voice.Adjust(volume * left, volume * right, Speed, LowPass, loop);
    }
}
