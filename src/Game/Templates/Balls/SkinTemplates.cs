/*
 * Builds a template for each marble skin listed in one table. Register first registers the parts
 * from SkinParts, then one factory per table row. A factory creates an empty root, lets the row's
 * set-up method add a Skin component and the visible parts, and finally writes the unlock hint
 * into that Skin. The set-up methods share the helpers at the end for marbles, mesh parts,
 * shadows, paint and outlines. Sizes are relative to a ball of radius 1, because the whole skin is
 * scaled by the ball's radius.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Templates of the marble skins. Settings and unlocked skins are stored with the skin's id in lower case.</summary>
internal static class SkinTemplates
{
    private const string Folder = "Entities/Actor/Skins/";
    private const string InLevels = "Hidden in one of the levels.";

    /// <summary>Euler angles that turn a face on a skin towards the chase camera while the ball waits at the start.</summary>
    private static readonly Vector3 TowardsCamera = new(-38, 135, 0);

    /// <summary>Axis around which stripes and bands run. It is chosen so that the chase camera sees them while the ball waits.</summary>
    private static readonly Vector3 PatternAxis = new(0.05f, 0.52f, 0.86f);

    /// <summary>
    /// To add a skin, add a row whose set-up method puts a Skin component on the root itself. The
    /// id becomes the object's name and the end of its registry path, and saved settings refer to
    /// it, so renaming one loses players' choices.
    /// </summary>
    private static readonly (string Id, string Hint, Action<SceneObject> SetUp)[] all =
    [
        ("default", "", SetUpDefault),
        ("ghost", "", SetUpGhost),
        ("Soccer", InLevels, SetUpSoccer),
        ("Sparkle", InLevels, SetUpSparkle),
        ("Sawblade", InLevels, SetUpSawblade),
        ("BlackHole", InLevels, SetUpBlackHole),
        ("Mace", "Finish Blue C in less than 15 seconds.", SetUpMace),
        ("Rainbow", "Earn a platinum medal in every level.", SetUpRainbow),
        ("HBall", "Earn the special medal in every level.", SetUpHamsterBall),
        ("JackOLantern", "Play at the end of October.", SetUpJackOLantern),
        ("Christmas", "Play at Christmas time.", SetUpChristmas),
        ("Discord", "Enter the code from our chat.", root => SetUpPlasticMarble(root, 0x5A55D6, 0xF6F6F4, dots: 8, bandWidth: 0.8f)),
        ("Youtube", "Enter the code from our videos.", root => SetUpPlasticMarble(root, 0xF6F6F4, 0xE3263A, dots: 3, bandWidth: 1.5f)),
    ];

    /// <summary>
    /// The loop variables are new in each round, so each factory keeps its own id, hint and set-up
    /// method even when it runs much later.
    /// </summary>
    public static void Register()
    {
        SkinParts.Register();
        foreach (var (id, hint, setUp) in all)
            TemplateRegistry.Register(Folder + id, () =>
            {
                var root = new SceneObject(id);
                setUp(root);
                // Has to follow setUp, which adds the Skin. A set-up method that adds none, or
                // adds it to a child, makes this line throw.
                root.GetComponent<Skin>()!.hint = hint;
                return root;
            });
    }

    private static void SetUpDefault(SceneObject root)
    {
        var marble = AddMarble(root, MarbleLook.Glass);
        AddBreakableSkin<BreakableSkin>(root, marble);
        var look = root.AddComponent<OwnerLook>();
        look.marble = marble;

        // Each player gets a different marble: glass, metal, rubber or plastic. Only the metal one makes sparks.
        look.variesLookByPlayer = true;
        // Sparks are added whatever the look, because the template is the same for all players and
        // the look is settled per player.
        SkinParts.AddSparks(root, marble);
    }

    /// <summary>The skin of recorded balls that players race against. Players can't choose it.</summary>
    private static void SetUpGhost(SceneObject root)
    {
        // A BasicSkin instead of a breakable one, so the ghost gets no shards and no contact or
        // dizzy sound here.
        var skin = root.AddComponent<BasicSkin>();
        skin.available = false;
        var marble = AddMarble(root, MarbleLook.Ghost);
        marble.ShadowCasting = ShadowCastingMode.Off;
        skin.renderers = [marble];
        root.AddComponent<OwnerLook>().marble = marble;
    }

    private static void SetUpSoccer(SceneObject root)
    {
        var skin = root.AddComponent<SoccerSkin>();
        skin.contactSounds = Sounds.Find("soccer-contact");
        skin.thudSound = Sounds.Find("soccer-thud");
        skin.deflateSound = Sounds.Find("soccer-deflate");
        skin.fallSound = Sounds.Find("soccer-fall");
        var look = root.AddComponent<OwnerLook>();
        // The first colour is for the ball and the second for its pattern. The next line makes
        // OwnerLook work on the second one, so the ball stays off-white.
        look.marble = AddMarble(root, MarbleLook.Football, 0xF6F6F4, 0x24304A);
        look.paintsSecondColor = true;
    }

    private static void SetUpSparkle(SceneObject root)
    {
        var skin = root.AddComponent<SparkleSkin>();
        // Holds the registry path of the sparkles, not a finished effect. The dots and confetti of
        // the rainbow skin, in contrast, are built together with the skin.
        skin.sparklesPrefab = SkinParts.Sparkles;
        skin.contactSound = Sounds.Find("sparkle-contact");
        skin.dizzySound = Sounds.Find("ball-dizzy");
        skin.breakSound = Sounds.Find("sparkle-break");
        AddMarble(root, MarbleLook.Mirrors, 0xDCD6FF);
        AddOutline(skin);
    }

    private static void SetUpSawblade(SceneObject root)
    {
        var skin = root.AddComponent<SkinSawblade>();
        // Equals the widest point of the painted body in SkinMeshes.SawBlade. The teeth reach out
        // to 1, so change both together.
        skin.bodyRadius = 0.64f;
        // The order of materials follows the mesh: steel for material 0, the metal, and paint for
        // material 1, the body.
        var blade = AddPart(root, "Blade", SkinMeshes.SawBlade, TemplateMaterials.Steel, MakePaint("Paint", 0xFF7B3A, 0.9f));
        // The blade itself casts no shadow. This radius lies between the body's 0.64 and the
        // teeth's 1.
        AddShadow(root).Radius = 0.75f;
        skin.inner = blade.Transform;
        skin.audioSource = root.AddComponent<AudioSource>();
        skin.audioSource.Clip = Sounds.Find("saw-hum");
        skin.audioSource.Loop = true;
        // The hum loops from the start but at volume 0, so it stays silent until the volume is
        // raised.
        skin.audioSource.PlayOnAwake = true;
        skin.audioSource.Volume = 0;
        skin.audioSource.SpatialBlend = 1;
        skin.audioSource.MinDistance = 5;
        AddOutline(skin);
    }

    private static void SetUpBlackHole(SceneObject root)
    {
        var skin = root.AddComponent<BlackHoleSkin>();
        skin.syncRotation = false;
        skin.bodyRadius = 0.85f;
        var core = AddPart(root, "Core", MeshShapes.Sphere, new Material(Material.Unlit, "Nothing") { Color = Color.Rgb(0x05030A) });
        // The sphere mesh has a diameter of 1, so a scale of 2 * 0.85 = 1.7 gives the core the
        // radius 0.85.
        core.Transform.LocalScale = Vector3.One * (2 * skin.bodyRadius);
        // AddOutline isn't used here, because this outline belongs on the core, away from the gas,
        // and has a visible base colour from the start.
        skin.outline = core.SceneObject.AddComponent<Outline>();
        skin.outline.Width = 0.9f;
        skin.baseOutlineColor = Color.Rgb(0xFFD9A0);

        // The tilt has an object of its own, so that the disc below it can spin without changing
        // the tilt.
        var tilt = new SceneObject("Tilt", root.Transform);
        tilt.Transform.LocalEulerAngles = new Vector3(-14, 0, 16);
        var gas = new Material(Material.Unlit, "Gas") { MainTexture = SkinMeshes.Gas };
        // Keep this before the change of the render queue, which counts up from the value that the
        // material has by then.
        gas.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade);

        // Thin gas must neither hide other marbles nor vanish under a speed strip, whose centre can be closer to the camera.
        gas.SetFloat("_ZWrite", 0);
        gas.RenderQueue++;
        var disc = AddPart(tilt, "Disc", MeshShapes.Quad, gas);
        AddShadow(root);
        // The disc reaches 2 units from the centre. The hole in the gas texture has radius 0.42,
        // which becomes 0.84 here, just inside the core's 0.85, so no gap shows between core and
        // gas. Adjust the scale, the texture and bodyRadius together.
        disc.Transform.LocalScale = Vector3.One * 4;
        disc.SceneObject.AddComponent<Turning>().degreesPerSecond = -110;
    }

    private static void SetUpMace(SceneObject root)
    {
        var skin = root.AddComponent<MaceSkin>();
        skin.dustTrailPrefab = SkinParts.DustTrail;
        skin.hitDustPrefab = SkinParts.HitDust;
        skin.metalHitSound = Sounds.Find("metal-contact");
        // The spikes start at a height of 0.7 from the centre, with their base inside this radius,
        // and their tips reach 1.07. A much smaller core would leave them floating.
        skin.bodyRadius = 0.78f;
        var core = AddMarble(root, MarbleLook.Metal, 0x4A5058, 0x9AA3AD);
        core.Radius = skin.bodyRadius;
        SkinParts.AddSparks(root, core);
        AddPart(root, "Spikes", SkinMeshes.Spikes, TemplateMaterials.Steel);
        AddOutline(skin);
    }

    private static void SetUpRainbow(SceneObject root)
    {
        var skin = root.AddComponent<RainbowSkin>();
        skin.ball = AddMarble(root, MarbleLook.Rainbow);
        skin.trail = root.AddComponent<TrailRenderer>();
        // The spread makes a new collection, so changes to the trail's stripes don't reach the
        // shared RainbowColors.
        skin.trail.Stripes = [.. SkinParts.RainbowColors];
        skin.trail.Time = 0.8f;
        skin.trail.StartWidth = 0.66f;
        skin.trail.EndWidth = 0.5f;
        skin.trail.Glow = 0.1f;
        skin.dotsParticles = SkinParts.AddDots(root);
        skin.deathParticles = SkinParts.AddConfetti(root);
        AddOutline(skin);
    }

    private static void SetUpHamsterBall(SceneObject root)
    {
        var shell = AddMarble(root, MarbleLook.Ghost, 0x58B8F0);
        // Fills in the common sounds of breakable skins first. The contact and dizzy sounds below
        // replace them, so they must stay after this call.
        var skin = AddBreakableSkin<HBall>(root, shell);
        skin.syncRotation = false;
        skin.contactSound = Sounds.Find("figure-contact");
        skin.dizzySound = Sounds.Find("figure-dizzy");
        // The hoops hang on the shell and turn with it, while the hamster is attached to the root
        // and so doesn't inherit the shell's rotation.
        skin.hoops = Hamster.AddHoops(shell.Transform);
        skin.shadow = AddShadow(root);
        var hamster = Hamster.Add(root.Transform);
        skin.ragdollController = hamster;
        skin.controller = hamster.animator;
        skin.hamsterOrigin = hamster.Transform;
    }

    private static void SetUpJackOLantern(SceneObject root)
    {
        var skin = root.AddComponent<JakeOLanternSkin>();
        skin.secret = true;
        skin.themeId = "stormnight";

        // Slightly more than the radius of the face, which would otherwise show through the slime.
        skin.bodyRadius = 1.02f;
        // The turn towards the camera sits on this extra object, so body and face share it and the
        // root's own rotation stays free.
        var pumpkin = new SceneObject("Pumpkin", root.Transform);
        pumpkin.Transform.LocalEulerAngles = TowardsCamera;
        // The three paints match the material slots of the body mesh in this order: skin, stem and
        // cut surfaces.
        skin.pumpkin = AddPart(pumpkin, "Skin", PumpkinMeshes.Body, MakePaint("Pumpkin", 0xF0801C, 0.6f), MakePaint("Stem", 0x5C7A2E, 0.3f),
            MakePaint("Cut", 0x7A2E08, 0.1f));
        var candlelight = new Material(Material.Unlit, "Candle") { Color = Color.Rgb(0xFFE066) };
        // The face is a separate part with an unlit material, so it looks bright even in the dark.
        var glowingFace = AddPart(pumpkin, "Light", PumpkinMeshes.Face, candlelight);
        skin.sphere = glowingFace;
        skin.shadow = AddShadow(root);
        skin.explosion = SkinParts.AddPumpkinPieces(root);
        skin.explosionGoo = SkinParts.AddGoo(root);
        skin.hit = Sounds.Find("pumpkin-contact");
        skin.smash = Sounds.Find("pumpkin-smash");
        AddOutline(skin);
    }

    private static void SetUpChristmas(SceneObject root)
    {
        var marble = AddMarble(root, MarbleLook.Metal, 0xD0182C, 0xFFC445);
        marble.Band = 2.2f;
        var skin = AddBreakableSkin<ChristmasSkin>(root, marble);
        skin.secret = true;
        // Hat and snow are given as registry paths and are not part of this template's object
        // tree.
        skin.hatPrefab = SkinParts.Hat;
        skin.snowPrefab = SkinParts.Snow;
        AddOutline(skin);
    }

    /// <summary>
    /// Shared by the two skins that are unlocked with a code. They differ in colours, number of
    /// dots and band width.
    /// </summary>
    private static void SetUpPlasticMarble(SceneObject root, uint color, uint bandColor, int dots, float bandWidth)
    {
        var marble = AddMarble(root, MarbleLook.Plastic, color, bandColor);
        marble.Dots = dots;
        marble.Band = bandWidth;
        var skin = AddBreakableSkin<BreakableSkin>(root, marble);
        skin.secret = true;
        AddOutline(skin);
    }

    /// <summary>
    /// Adds the given kind of breakable skin and fills the fields they have in common. It returns
    /// the concrete type, so callers can set extra fields or replace the sounds afterwards.
    /// </summary>
    private static T AddBreakableSkin<T>(SceneObject root, MarbleRenderer marble) where T : BreakableSkin, new()
    {
        var skin = root.AddComponent<T>();
        skin.meshRenderer = marble;
        skin.brokenBallPrefab = SkinParts.Shards;
        skin.contactSound = Sounds.Find("ball-contact");
        skin.dizzySound = Sounds.Find("ball-dizzy");
        return skin;
    }

    /// <summary>
    /// Callers that leave out the colours get a red marble with an off-white pattern. Each marble
    /// gets a new material, so repainting one doesn't affect another.
    /// </summary>
    private static MarbleRenderer AddMarble(SceneObject owner, MarbleLook look, uint color = 0xFF3333, uint secondColor = 0xF6F6F4)
    {
        var marble = new SceneObject("Marble", owner.Transform).AddComponent<MarbleRenderer>();
        marble.SharedMaterial = MakePaint("Marble", color, 1);
        marble.Look = look;
        marble.SecondColor = Color.Rgb(secondColor);
        // Turns the marble's own y axis onto PatternAxis. The rotation is on the child object, so
        // the root keeps its orientation.
        marble.Transform.LocalRotation = Quaternion.FromToRotation(Vector3.Up, PatternAxis);
        return marble;
    }

    /// <summary>
    /// Materials are assigned in the order of the mesh's material slots. Parts made here cast no
    /// shadow, so a skin without a marble that casts one also needs AddShadow.
    /// </summary>
    private static MeshRenderer AddPart(SceneObject owner, string name, Mesh mesh, params Material[] materials) =>
        ToyParts.CreatePart(name, owner.Transform, mesh, materials).WithoutShadow();

    /// <summary>Adds an invisible marble that casts a round shadow, for skins whose visible parts cast none.</summary>
    private static MarbleRenderer AddShadow(SceneObject owner)
    {
        // The result is returned because some callers need it: the saw blade changes its radius,
        // and the hamster ball and the pumpkin hand it to their skin.
        var shadow = new SceneObject("Shadow", owner.Transform).AddComponent<MarbleRenderer>();
        shadow.Look = MarbleLook.Rubber;
        shadow.ShadowCasting = ShadowCastingMode.ShadowsOnly;
        return shadow;
    }

    /// <summary>
    /// Makes a new material on each call. Callers pass a gloss between 0.1 for the dull cut of the
    /// pumpkin and 1 for marbles.
    /// </summary>
    private static Material MakePaint(string name, uint color, float gloss)
    {
        var paint = new Material(name: name) { Color = Color.Rgb(color) };
        paint.SetFloat("_Glossiness", gloss);
        return paint;
    }

    /// <summary>Adds an outline that stays invisible until it gets a player's colour.</summary>
    private static void AddOutline(Skin skin)
    {
        skin.outline = skin.SceneObject.AddComponent<Outline>();
        skin.outline.Width = 1.2f;
        // Full transparency hides the outline although the component is already there with its
        // width set.
        skin.baseOutlineColor = Color.Clear;
    }
}
