using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Shell;

/// <summary>Owns the music, the interface's sounds and the mixer groups through which everything is heard.</summary>
public sealed class SoundManager : Singleton<SoundManager>
{
    /// <summary>In hertz. This is higher than anybody can hear, so the low-pass filter removes nothing.</summary>
    private const float OpenFilter = 22000;

    /// <summary>In decibels.</summary>
    private const float Silence = -144;

    public AudioClip Theme = Sounds.Find("theme");
    public AudioClip Button = Sounds.Find("button");
    public AudioClip Toggle = Sounds.Find("toggle");
    public AudioClip Switch = Sounds.Find("switch");

    /// <summary>For floors whose tiles change their positions.</summary>
    public AudioClip ClickClack = Sounds.Find("click-clack");

    public float ButtonVolume = 1;
    public float ToggleVolume = 1;
    public float SwitchVolume = 1;

    /// <summary>In seconds: how long the old music takes to fade out, and then the new one to fade in.</summary>
    public float changeTransitionDuration = 0.8f;
    public float fadeTransitionDuration = 0.5f;

    /// <summary>The music's base volume. While pages are open, the volume is multiplied by it once more.</summary>
    public float Vol = 0.6f;

    /// <summary>In hertz: the cutoff of the low-pass filter that makes music sound as if from the next room while pages are open.</summary>
    public float CutoutFreq = 700;

    private AudioSource themeAudioSource = null!;
    private AudioSource buttonSource = null!, toggleSource = null!, switchSource = null!;
    private HideShowAnimation fadeAudioTransition = null!;
    private AudioClip? changeSongInQueue;
    private Tween? songChange;
    private bool songFadesOut;
    private float fadeAudioVolume = 1;
    private float changeSongVolume = 1;
    private bool muted;

    public SoundManager()
    {
        MasterGroup = new MixerGroup("Master");
        AmbientGroup = new MixerGroup("Ambient", MasterGroup);
        EffectsMuteGroup = new MixerGroup("Effects Mute", MasterGroup);
        EffectsGroup = new MixerGroup("Effects", EffectsMuteGroup);
        UiGroup = new MixerGroup("Ui", MasterGroup);
    }

    public MixerGroup MasterGroup { get; }
    public MixerGroup AmbientGroup { get; }

    /// <summary>
    /// The volume of this group follows the speed of game time. The user's own volume for effects is that of <see cref="EffectsGroup"/>,
    /// below it.
    /// </summary>
    public MixerGroup EffectsMuteGroup { get; }
    public MixerGroup EffectsGroup { get; }
    public MixerGroup UiGroup { get; }

    /// <summary>Whether the music is softer and muffled, as it is while pages are open.</summary>
    public bool Muted
    {
        get => muted;
        set
        {
            muted = value;
            if (muted) fadeAudioTransition.Show(animate: true);
            else fadeAudioTransition.Hide(animate: true);
        }
    }

    public float FadeAudioVolume
    {
        get => fadeAudioVolume;
        set
        {
            fadeAudioVolume = value;
            SetThemeVolume();
        }
    }

    public float ChangeSongVolume
    {
        get => changeSongVolume;
        set
        {
            changeSongVolume = value;
            SetThemeVolume();
        }
    }

    /// <summary>Plays the interface sound of an event.</summary>
    public void ProcessEvent(string eventId)
    {
        var source = eventId switch
        {
            "button" or "inputkey" => buttonSource,
            "toggle" => toggleSource,
            "switch" or "slider" => switchSource,
            _ => throw new InvalidOperationException(eventId),
        };
        source.Play();
    }

    /// <summary>Fades the present music out and the new one in. If both are the same, the music simply goes on.</summary>
    /// <param name="useDefault">If the clip is null, plays the default theme instead of silence.</param>
    public void ChangeTheme(AudioClip? clip, bool useDefault)
    {
        if (clip == null && useDefault) clip = Theme;
        if (clip == changeSongInQueue) return;
        changeSongInQueue = clip;

        // The old music is fading out already. At the end of that, whatever clip was set last is played.
        if (songFadesOut) return;
        songFadesOut = true;
        songChange?.Kill();
        songChange = Tween.Sequence()
            .Append(Tween.To(() => ChangeSongVolume, value => ChangeSongVolume = value, 0, changeTransitionDuration).Eased(Ease.OutQuad))
            .AppendCall(PlayQueuedSong)
            .Append(Tween.To(() => ChangeSongVolume, value => ChangeSongVolume = value, 1, changeTransitionDuration).Eased(Ease.InQuad))
            .On(TweenClock.Real)
            .OwnedBy(this);
    }

    /// <summary>Makes the audio sources, and prepares the change to the softer, muffled music of pages.</summary>
    protected override void OnSingletonAwake()
    {
        AudioSource.DefaultGroup = EffectsGroup;
        var theme = new SceneObject("Theme", Transform);
        themeAudioSource = theme.AddComponent<AudioSource>();
        themeAudioSource.Clip = Theme;
        themeAudioSource.Loop = true;
        themeAudioSource.Group = AmbientGroup;
        themeAudioSource.LowPass = OpenFilter;
        SetThemeVolume();

        var mute = Tween.Sequence()
            .Insert(0, Tween.To(() => FadeAudioVolume, value => FadeAudioVolume = value, Vol, fadeTransitionDuration))
            .Insert(0, Tween.To(
                () => themeAudioSource.LowPass, value => themeAudioSource.LowPass = value, CutoutFreq, fadeTransitionDuration));
        mute.Eased(Ease.InOutQuad);
        fadeAudioTransition = new HideShowAnimation(mute);

        buttonSource = createSource(Button, ButtonVolume);
        toggleSource = createSource(Toggle, ToggleVolume);
        switchSource = createSource(Switch, SwitchVolume);
    }

    /// <summary>Effects are silent while time stands still, and softer in slow motion.</summary>
    protected override void Update()
    {
        var isTimeRunning = Clock.Scale > 0 && !Clock.IsHeld;
        EffectsMuteGroup.Volume = isTimeRunning ? 20 * MathF.Log10(Clock.Scale) : Silence;
    }

    private void PlayQueuedSong()
    {
        songFadesOut = false;
        themeAudioSource.Stop();
        themeAudioSource.Clip = changeSongInQueue;
        themeAudioSource.Play();
    }

    private void SetThemeVolume() => themeAudioSource.Volume = fadeAudioVolume * changeSongVolume * Vol;

    private AudioSource createSource(AudioClip clip, float volume)
    {
        var source = SceneObject.AddComponent<AudioSource>();
        source.Clip = clip;
        source.Volume = volume;
        source.Group = UiGroup;
        return source;
    }
}
