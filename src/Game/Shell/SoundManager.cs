using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Shell;

/// <summary>Plays the music and the sounds of the interface, and owns the mixer groups.</summary>
public sealed class SoundManager : Singleton<SoundManager>
{
    /// <summary>A cutoff frequency above the audible range, in hertz. With this value, the low-pass filter has no effect.</summary>
    private const float InaudibleCutoff = 22000;

    /// <summary>In decibels.</summary>
    private const float Silence = -144;

    public AudioClip Theme = Sounds.Find("theme");
    public AudioClip Button = Sounds.Find("button");
    public AudioClip Toggle = Sounds.Find("toggle");
    public AudioClip Switch = Sounds.Find("switch");

    /// <summary>Played when the tiles of a moving floor change their positions.</summary>
    public AudioClip ClickClack = Sounds.Find("click-clack");

    public float ButtonVolume = 1;
    public float ToggleVolume = 1;
    public float SwitchVolume = 1;

    /// <summary>Duration of the fade-out of the old music, and of the fade-in of the new one, in seconds.</summary>
    public float changeTransitionDuration = 0.8f;
    public float fadeTransitionDuration = 0.5f;

    /// <summary>Base volume of the music. It is applied twice while a menu page is open, which makes the music softer.</summary>
    public float Vol = 0.6f;

    /// <summary>Cutoff frequency of the low-pass filter that muffles the music while a menu page is open, in hertz.</summary>
    public float CutoutFreq = 700;

    private AudioSource themeAudioSource = null!;
    private AudioSource buttonSource = null!, toggleSource = null!, switchSource = null!;
    private HideShowAnimation fadeAudioTransition = null!;

    /// <summary>The clip that is playing or, during a fade-out, the one that will play next.</summary>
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
    /// Its volume follows the speed of game time, so that effects get softer in slow motion. The player's volume setting applies to its
    /// child, <see cref="EffectsGroup"/>.
    /// </summary>
    public MixerGroup EffectsMuteGroup { get; }
    public MixerGroup EffectsGroup { get; }
    public MixerGroup UiGroup { get; }

    /// <summary>Whether the music is softer and muffled. Set while a menu page is open.</summary>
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

    /// <summary>Fades out the current music and fades in the new clip. Does nothing if that clip is already playing.</summary>
    /// <param name="useDefault">If the clip is null, plays the default theme instead of silence.</param>
    public void ChangeTheme(AudioClip? clip, bool useDefault)
    {
        if (clip == null && useDefault) clip = Theme;
        if (clip == changeSongInQueue) return;
        changeSongInQueue = clip;

        // A running fade-out ends with PlayQueuedSong, which plays the clip that was set last.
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

    /// <summary>Creates the audio sources, and the transition to the softer, muffled music for menu pages.</summary>
    protected override void OnSingletonAwake()
    {
        AudioSource.DefaultGroup = EffectsGroup;
        var theme = new SceneObject("Theme", Transform);
        themeAudioSource = theme.AddComponent<AudioSource>();
        themeAudioSource.Clip = Theme;
        themeAudioSource.Loop = true;
        themeAudioSource.Group = AmbientGroup;
        themeAudioSource.LowPass = InaudibleCutoff;
        SetThemeVolume();

        var muffle = Tween.Sequence()
            .Insert(0, Tween.To(() => FadeAudioVolume, value => FadeAudioVolume = value, Vol, fadeTransitionDuration))
            .Insert(0, Tween.To(
                () => themeAudioSource.LowPass, value => themeAudioSource.LowPass = value, CutoutFreq, fadeTransitionDuration));
        muffle.Eased(Ease.InOutQuad);
        fadeAudioTransition = new HideShowAnimation(muffle);

        buttonSource = createSource(Button, ButtonVolume);
        toggleSource = createSource(Toggle, ToggleVolume);
        switchSource = createSource(Switch, SwitchVolume);
    }

    /// <summary>Mutes effects while game time stands still, and makes them softer in slow motion.</summary>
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
