using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>What marbles can look like. The names, in lower case, are those under which players unlock and choose them.</summary>
internal static class SkinTemplates
{
    private const string Folder = "Entities/Actor/Skins/";
    private const string Shards = "Entities/Actor/Shards";

    private static readonly (string Id, Func<SceneObject, Skin> Dress)[] all =
    [
        ("default", Default),
        ("ghost", Ghost),
    ];

    public static void Register()
    {
        TemplateRegistry.Register(Shards, MakeShards);
        foreach (var (id, dress) in all)
            TemplateRegistry.Register(Folder + id, () =>
            {
                var made = new SceneObject(id);
                dress(made);
                return made;
            });
    }

    private static BreakableSkin Default(SceneObject made)
    {
        var skin = made.AddComponent<BreakableSkin>();
        var marble = Marble(made, MarbleLook.Glass);
        (skin.meshRenderer, skin.brokenBallPrefab) = (marble, Shards);
        (skin.contactSound, skin.dizzySound) = (Sounds.Find("ball-contact"), Sounds.Find("ball-dizzy"));
        made.AddComponent<OwnerLook>().marble = marble;
        return skin;
    }

    private static BasicSkin Ghost(SceneObject made)
    {
        var skin = made.AddComponent<BasicSkin>();
        skin.available = false;
        var marble = Marble(made, MarbleLook.Ghost);
        marble.ShadowCasting = ShadowCastingMode.Off;
        skin.renderers = [marble];
        var look = made.AddComponent<OwnerLook>();
        (look.marble, look.changesKind) = (marble, false);
        return skin;
    }

    /// <summary>Leans a little, so that its pattern is seen from the first moment.</summary>
    private static MarbleRenderer Marble(SceneObject owner, MarbleLook look)
    {
        var marble = new SceneObject("Marble", owner.Transform).AddComponent<MarbleRenderer>();
        (marble.Look, marble.Color) = (look, Color.Rgb(0xFF3333));
        marble.Transform.LocalEulerAngles = new Vector3(-20, 0, 35);
        return marble;
    }

    private static SceneObject MakeShards()
    {
        var made = new SceneObject("Shards") { Layer = Layers.Shards };
        var shatter = made.AddComponent<Shatter>();
        (shatter.explosionModifier, shatter.breakSound) = (10, Sounds.Find("ball-break"));
        foreach (var piece in ShardMeshes.Pieces)
        {
            var shard = new SceneObject("Shard", made.Transform) { Layer = Layers.Shards };
            shard.AddComponent<MeshFilter>().SharedMesh = piece;
            shard.AddComponent<MeshRenderer>();
            shard.AddComponent<MeshCollider>().Mesh = piece;
            shard.AddComponent<Rigidbody>();
            shard.AddComponent<ConstantForce>().Force = Vector3.Down * 50;
        }

        return made;
    }
}
