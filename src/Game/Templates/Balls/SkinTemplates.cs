using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>The skins of marbles. Players unlock and choose them by these names, in lower case.</summary>
internal static class SkinTemplates
{
    private const string Folder = "Entities/Actor/Skins/";
    private const string InLevels = "Hidden in one of the levels.";

    /// <summary>The rotation, in degrees, by which a marble at its start faces the chase camera.</summary>
    private static readonly Vector3 TowardsCamera = new(-38, 135, 0);

    /// <summary>The axis of the pattern on marbles. It lies across the camera's view, so that bands are visible from the start.</summary>
    private static readonly Vector3 Leaning = new(0.05f, 0.52f, 0.86f);

    private static readonly (string Id, string Hint, Action<SceneObject> Dress)[] all =
    [
        ("default", "", Default),
        ("ghost", "", Ghost),
        ("Soccer", InLevels, Soccer),
        ("Sparkle", InLevels, Sparkle),
        ("Sawblade", InLevels, Sawblade),
        ("BlackHole", InLevels, BlackHole),
        ("Mace", "Finish Blue C in less than 15 seconds.", Mace),
        ("Rainbow", "Earn a platinum medal in every level.", Rainbow),
        ("HBall", "Earn the special medal in every level.", HamsterBall),
        ("JackOLantern", "Play at the end of October.", JackOLantern),
        ("Christmas", "Play at Christmas time.", Christmas),
        ("Discord", "Enter the code from our chat.", made => Toy(made, 0x5A55D6, 0xF6F6F4, 8, 0.8f)),
        ("Youtube", "Enter the code from our videos.", made => Toy(made, 0xF6F6F4, 0xE3263A, 3, 1.5f)),
    ];

    public static void Register()
    {
        SkinParts.Register();
        foreach (var (id, hint, dress) in all)
            TemplateRegistry.Register(Folder + id, () =>
            {
                var made = new SceneObject(id);
                dress(made);
                made.GetComponent<Skin>()!.hint = hint;
                return made;
            });
    }

    private static void Default(SceneObject made)
    {
        var marble = Marble(made, MarbleLook.Glass);
        MakeBreakable<BreakableSkin>(made, marble);
        var look = made.AddComponent<OwnerLook>();
        look.marble = marble;
        look.changesKind = true;
        SkinParts.AddSparks(made, marble);
    }

    private static void Ghost(SceneObject made)
    {
        var skin = made.AddComponent<BasicSkin>();
        skin.available = false;
        var marble = Marble(made, MarbleLook.Ghost);
        marble.ShadowCasting = ShadowCastingMode.Off;
        skin.renderers = [marble];
        made.AddComponent<OwnerLook>().marble = marble;
    }

    private static void Soccer(SceneObject made)
    {
        var skin = made.AddComponent<SoccerSkin>();
        skin.contactSounds = Sounds.Find("soccer-contact");
        skin.thudSound = Sounds.Find("soccer-thud");
        skin.deflateSound = Sounds.Find("soccer-deflate");
        skin.fallSound = Sounds.Find("soccer-fall");
        var look = made.AddComponent<OwnerLook>();
        look.marble = Marble(made, MarbleLook.Football, 0xF6F6F4, 0x24304A);
        look.paintsSecondColor = true;
    }

    private static void Sparkle(SceneObject made)
    {
        var skin = made.AddComponent<SparkleSkin>();
        skin.sparklesPrefab = SkinParts.Sparkles;
        skin.contactSound = Sounds.Find("sparkle-contact");
        skin.dizzySound = Sounds.Find("ball-dizzy");
        skin.breakSound = Sounds.Find("sparkle-break");
        Marble(made, MarbleLook.Mirrors, 0xDCD6FF);
        Outlined(skin);
    }

    private static void Sawblade(SceneObject made)
    {
        var skin = made.AddComponent<SkinSawblade>();
        var blade = Part(made, "Blade", SkinMeshes.SawBlade, TemplateMaterials.Steel, Painted("Paint", 0xFF7B3A, 0.9f));
        Shadow(made).Radius = 0.75f;
        skin.inner = blade.Transform;
        skin.audioSource = made.AddComponent<AudioSource>();
        skin.audioSource.Clip = Sounds.Find("saw-hum");
        skin.audioSource.Loop = true;
        skin.audioSource.PlayOnAwake = true;
        skin.audioSource.Volume = 0;
        skin.audioSource.SpatialBlend = 1;
        skin.audioSource.MinDistance = 5;
        Outlined(skin);
    }

    private static void BlackHole(SceneObject made)
    {
        var skin = made.AddComponent<BlackHoleSkin>();
        skin.syncRotation = false;
        var core = Part(made, "Core", MeshShapes.Sphere, new Material(Material.Unlit, "Nothing") { Color = Color.Rgb(0x05030A) });
        core.Transform.LocalScale = Vector3.One * 1.7f;
        skin.outline = core.SceneObject.AddComponent<Outline>();
        skin.outline.Width = 0.9f;
        skin.baseOutlineColor = Color.Rgb(0xFFD9A0);

        var tilt = new SceneObject("Tilt", made.Transform);
        tilt.Transform.LocalEulerAngles = new Vector3(-14, 0, 16);
        var gas = new Material(Material.Unlit, "Gas") { MainTexture = SkinMeshes.Gas };
        gas.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade);
        var disc = Part(tilt, "Disc", MeshShapes.Quad, gas);
        Shadow(made);
        disc.Transform.LocalScale = Vector3.One * 4;
        disc.SceneObject.AddComponent<Turning>().degreesPerSecond = -110;
    }

    private static void Mace(SceneObject made)
    {
        var skin = made.AddComponent<MaceSkin>();
        skin.dustTrailPrefab = SkinParts.DustTrail;
        skin.hitDustPrefab = SkinParts.HitDust;
        skin.metalHitSound = Sounds.Find("metal-contact");
        var core = Marble(made, MarbleLook.Metal, 0x4A5058, 0x9AA3AD);
        core.Radius = 0.78f;
        SkinParts.AddSparks(made, core);
        Part(made, "Spikes", SkinMeshes.Spikes, TemplateMaterials.Steel);
        Outlined(skin);
    }

    private static void Rainbow(SceneObject made)
    {
        var skin = made.AddComponent<RainbowSkin>();
        skin.ball = Marble(made, MarbleLook.Rainbow);
        skin.trail = made.AddComponent<TrailRenderer>();
        skin.trail.Stripes = [.. SkinParts.RainbowColors];
        skin.trail.Time = 0.8f;
        skin.trail.StartWidth = 0.66f;
        skin.trail.EndWidth = 0.5f;
        skin.trail.Glow = 0.1f;
        skin.dotsParticles = SkinParts.Dots(made);
        skin.deathParticles = SkinParts.Confetti(made);
        Outlined(skin);
    }

    private static void HamsterBall(SceneObject made)
    {
        var shell = Marble(made, MarbleLook.Ghost, 0x58B8F0);
        var skin = MakeBreakable<HBall>(made, shell);
        skin.syncRotation = false;
        skin.contactSound = Sounds.Find("figure-contact");
        skin.dizzySound = Sounds.Find("figure-dizzy");
        skin.hoops = Hamster.AddHoops(shell.Transform);
        skin.shadow = Shadow(made);
        skin.ragdollController = Hamster.Add(made.Transform);
        skin.controller = skin.ragdollController.animator;
        skin.hamsterOrigin = skin.ragdollController.Transform;
    }

    private static void JackOLantern(SceneObject made)
    {
        var skin = made.AddComponent<JakeOLanternSkin>();
        skin.secret = true;
        skin.themeId = "stormnight";
        var pumpkin = new SceneObject("Pumpkin", made.Transform);
        pumpkin.Transform.LocalEulerAngles = TowardsCamera;
        skin.pumpkin = Part(pumpkin, "Skin", PumpkinMeshes.Body, Painted("Pumpkin", 0xF0801C, 0.6f), Painted("Stem", 0x5C7A2E, 0.3f),
            Painted("Cut", 0x7A2E08, 0.1f));
        skin.sphere = Part(pumpkin, "Light", PumpkinMeshes.Face, new Material(Material.Unlit, "Candle") { Color = Color.Rgb(0xFFE066) });
        skin.shadow = Shadow(made);
        skin.explosion = SkinParts.Pieces(made);
        skin.explosionGoo = SkinParts.Goo(made);
        skin.hit = Sounds.Find("pumpkin-contact");
        skin.smash = Sounds.Find("pumpkin-smash");
        Outlined(skin);
    }

    private static void Christmas(SceneObject made)
    {
        var marble = Marble(made, MarbleLook.Metal, 0xD0182C, 0xFFC445);
        marble.Band = 2.2f;
        var skin = MakeBreakable<ChristmasSkin>(made, marble);
        skin.secret = true;
        skin.hatPrefab = SkinParts.Hat;
        skin.snowPrefab = SkinParts.Snow;
        Outlined(skin);
    }

    private static void Toy(SceneObject made, uint color, uint band, int dots, float width)
    {
        var marble = Marble(made, MarbleLook.Plastic, color, band);
        marble.Dots = dots;
        marble.Band = width;
        var skin = MakeBreakable<BreakableSkin>(made, marble);
        skin.secret = true;
        Outlined(skin);
    }

    private static T MakeBreakable<T>(SceneObject made, MarbleRenderer marble) where T : BreakableSkin, new()
    {
        var skin = made.AddComponent<T>();
        skin.meshRenderer = marble;
        skin.brokenBallPrefab = SkinParts.Shards;
        skin.contactSound = Sounds.Find("ball-contact");
        skin.dizzySound = Sounds.Find("ball-dizzy");
        return skin;
    }

    private static MarbleRenderer Marble(SceneObject owner, MarbleLook look, uint color = 0xFF3333, uint second = 0xF6F6F4)
    {
        var marble = new SceneObject("Marble", owner.Transform).AddComponent<MarbleRenderer>();
        marble.SharedMaterial = Painted("Marble", color, 1);
        marble.Look = look;
        marble.SecondColor = Color.Rgb(second);
        marble.Transform.LocalRotation = Quaternion.FromToRotation(Vector3.Up, Leaning);
        return marble;
    }

    private static MeshRenderer Part(SceneObject owner, string name, Mesh mesh, params Material[] materials) =>
        ToyParts.Part(name, owner.Transform, mesh, materials).Shadowless();

    /// <summary>The soft round shadow of a marble, for skins that aren't drawn as one.</summary>
    private static MarbleRenderer Shadow(SceneObject owner)
    {
        var shadow = new SceneObject("Shadow", owner.Transform).AddComponent<MarbleRenderer>();
        shadow.Look = MarbleLook.Rubber;
        shadow.ShadowCasting = ShadowCastingMode.ShadowsOnly;
        return shadow;
    }

    private static Material Painted(string name, uint color, float gloss)
    {
        var paint = new Material(name: name) { Color = Color.Rgb(color) };
        paint.SetFloat("_Glossiness", gloss);
        return paint;
    }

    /// <summary>Adds an outline, which is only visible when it gets a player's colour to tell him from the others.</summary>
    private static void Outlined(Skin skin)
    {
        skin.outline = skin.SceneObject.AddComponent<Outline>();
        skin.outline.Width = 1.2f;
        skin.baseOutlineColor = Color.Clear;
    }
}
