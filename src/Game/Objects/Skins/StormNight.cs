using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Blocks;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Objects;

/// <summary>A dark level with a lamp over each ball and occasional lightning.</summary>
public sealed class StormNight : Theme
{
    private const float LampHeight = 6;
    private const float DefaultGloss = 0.5f;
    private const float MinInterval = 0.1f, FlashTime = 0.8f;

    /// <summary>Template of the lamp that hangs over each ball.</summary>
    public string lightPrefab = "";

    /// <summary>Template of the dim light that shows the track outside the lamps.</summary>
    public string moonPrefab = "";

    /// <summary>Colour of the light that the sheet below the level reflects.</summary>
    public Color reflectedColor = Color.Black;
    public AudioClip? spookySound;
    public AudioClip? thunder;
    public Color lightningColor = Color.White;
    public float thunderInterval = 5;

    private readonly Dictionary<GameEntity, SceneObject> lamps = [];
    private readonly List<(Material Material, float Gloss)> dulled = [];
    private GameManager? game;
    private GameplayManager? gameplay;

    /// <summary>Time of the last thunder, in seconds since the theme started.</summary>
    private float lastThunder;

    /// <summary>Time between the last thunder and the next, in seconds.</summary>
    private double interval;
    private double startTime;
    private Tween? flash;

    public override string Id => "stormnight";
    public override AudioClip? ThemeSong => spookySound;

    /// <summary>Replaces the sun by the moon, and switches off everything else that would brighten the level.</summary>
    protected override void Awake()
    {
        startTime = Clock.Time;
        if (SceneManager.FindAll<Light>().Find(light => light.Type == Engine.Graphics.LightType.Directional) is { } sun)
            sun.Enabled = false;
        Atmosphere.AmbientLight = Color.Black;
        Atmosphere.Fog = false;

        // The track's sides are lit in the colour of the fog, even without any fog.
        Atmosphere.FogColor = reflectedColor;
        if (moonPrefab != "") TemplateRegistry.Create(moonPrefab, Transform);
        CameraManager.Instance?.SetCameraBackgrounds(Color.Black);
        DullBlocks();
        game = GameManager.Instance;
        if (game != null) game!.OnLevelLoadedAutoTrigger += LightBalls;
    }

    /// <summary>
    /// Makes the level's materials matt. OnDestroy restores them, because the level keeps its materials for the next race and the editor.
    /// </summary>
    private void DullBlocks()
    {
        var resources = SceneManager.FindAll<BlockContext>().Select(block => block.ResourceManager).OfType<ResourceManager>().Distinct();
        var materials = resources.SelectMany(resource => resource.MaterialProvider.Materials).Distinct();
        foreach (var material in materials)
        {
            dulled.Add((material, material.GetFloat("_Glossiness", DefaultGloss)));
            material.SetFloat("_Glossiness", 0);
        }
    }

    private void LightBalls(Data.Level level)
    {
        gameplay = game!.GameplayManager;
        if (gameplay != null) gameplay!.OnPlayersChanged += FollowPlayers;
    }

    private void FollowPlayers((GameEntity Ball, bool InPlay) change)
    {
        if (change.InPlay) lamps[change.Ball] = MakeLamp(change.Ball);
        else if (lamps.Remove(change.Ball, out var lamp)) DestroyLater(lamp);
    }

    private SceneObject MakeLamp(GameEntity ball)
    {
        var lamp = TemplateRegistry.Create(lightPrefab);
        var follow = lamp.GetOrAddComponent<SyncTransform>();
        follow.Mode = SyncTransform.SyncMode.AfterFrame;
        follow.syncPosition = true;
        follow.PositionOffset = Vector3.Up * LampHeight;
        follow.Target = ball.Transform;
        return lamp;
    }

    protected override void Update()
    {
        var now = Clock.Time - startTime;
        if (lastThunder + interval > now) return;
        Strike(power: 0.25f + Random.Shared.NextSingle() * 0.75f);
        interval = MinInterval + Random.Shared.NextSingle() * thunderInterval;
        lastThunder = (float)now;
    }

    /// <summary>Shows a flash of lightning, with its thunder.</summary>
    /// <param name="power">Volume of the thunder, and half the brightness of the flash.</param>
    private void Strike(float power)
    {
        var pitch = 0.75f + Random.Shared.NextSingle() * 0.5f;
        if (thunder != null) Utils.PlayClipAtPoint(thunder!, Transform.Position, power, SoundManager.Instance?.EffectsGroup, pitch);
        flash?.Kill();
        Atmosphere.AmbientLight = lightningColor * (power * 2);
        flash = Tween.To(() => Atmosphere.AmbientLight, light => Atmosphere.AmbientLight = light, Color.Black, FlashTime)
            .Eased(Ease.OutBounce).OwnedBy(this);
    }

    protected override void OnDestroy()
    {
        if (game is not null) game.OnLevelLoadedAutoTrigger -= LightBalls;
        if (gameplay is not null) gameplay.OnPlayersChanged -= FollowPlayers;
        foreach (var lamp in lamps.Values) DestroyLater(lamp);
        foreach (var (material, gloss) in dulled) material.SetFloat("_Glossiness", gloss);
    }
}
