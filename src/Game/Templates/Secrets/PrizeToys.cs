using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>The toys that stand for prizes: a key for what a secret opens, a present for a skin. Each fits a volume of one unit.</summary>
internal static class PrizeToys
{
    private static readonly Quaternion Upright = Quaternion.Euler(new Vector3(90, 0, 0));
    private static readonly Mesh KeyMesh = MakeKey();
    private static readonly Mesh Bow = MakeBow();
    private static readonly Mesh Halo = MarkMeshes.Ring(0.42f, 0.48f);

    public static PrizeToken Key(SceneObject owner)
    {
        var token = Token(owner);

        // Leaning far back, it shows its outline to a camera above whichever way it has turned.
        var key = token.toy.SceneObject.AddShape("Key", KeyMesh, TemplateMaterials.Finish, size: Vector3.One * 1.15f);
        key.Transform.LocalEulerAngles = new Vector3(62, 0, 0);
        return token;
    }

    public static PrizeToken Present(SceneObject owner)
    {
        var token = Token(owner);
        var toy = token.toy.SceneObject;
        toy.AddBox("Box", TemplateMaterials.Finish, new Vector3(0, -0.08f, 0), new Vector3(0.5f, 0.4f, 0.5f));
        toy.AddBox("Lid", TemplateMaterials.Finish, new Vector3(0, 0.14f, 0), new Vector3(0.58f, 0.14f, 0.58f));
        toy.AddShape("Ribbon", Bow, TemplateMaterials.White);
        return token;
    }

    private static PrizeToken Token(SceneObject owner)
    {
        var made = new SceneObject("Prize", owner.Transform);
        made.AddShape("Halo", Halo, TemplateMaterials.Mark, Vector3.Up * 0.01f).ShadowCasting = ShadowCastingMode.Off;
        var middle = new SceneObject("Middle", made.Transform).Transform;
        middle.LocalPosition = Vector3.Up * 0.58f;

        var token = made.AddComponent<PrizeToken>();
        token.toy = new SceneObject("Toy", middle).Transform;
        token.revealSound = Sounds.Find("reveal");
        token.confetti = EffectTemplates.Confetti();
        EngineObject.DestroyNow(token.confetti.GetComponent<EmitOnStart>());
        token.confetti.DestroyWhenDone = false;
        token.confetti.Variety = 0.7f;
        token.confetti.Transform.SetParent(middle, keepWorld: false);
        return token;
    }

    private static Mesh MakeKey()
    {
        var still = Quaternion.Identity;
        return new MeshJoiner()
            .Add(Torus(0.16f, 0.06f), new Vector3(0, 0.25f, 0), Upright)
            .Add(Torus(0.06f, 0.035f), new Vector3(0, 0.02f, 0), still)
            .Add(MeshShapes.Cylinder, new Vector3(0, -0.15f, 0), still, new Vector3(0.11f, 0.5f, 0.11f))
            .Add(MeshShapes.Sphere, new Vector3(0, -0.4f, 0), still, Vector3.One * 0.11f)
            .Add(MeshShapes.Cube, new Vector3(0.12f, -0.33f, 0), still, new Vector3(0.2f, 0.085f, 0.07f))
            .Add(MeshShapes.Cube, new Vector3(0.1f, -0.19f, 0), still, new Vector3(0.16f, 0.085f, 0.07f))
            .Join("Key");
    }

    private static Mesh MakeBow()
    {
        var ribbon = new MeshJoiner();
        for (var turn = 0; turn < 360; turn += 90)
        {
            var around = Quaternion.AngleAxis(turn, Vector3.Up);
            var loop = around * Quaternion.AngleAxis(30, Vector3.Forward) * Upright;
            ribbon.Add(Torus(0.075f, 0.022f), around * new Vector3(0.11f, 0.29f, 0), loop, new Vector3(1.4f, 2.2f, 0.8f));
            if (turn >= 180) continue;
            ribbon.Add(MeshShapes.Cube, new Vector3(0, -0.08f, 0), around, new Vector3(0.52f, 0.41f, 0.12f));
            ribbon.Add(MeshShapes.Cube, new Vector3(0, 0.14f, 0), around, new Vector3(0.6f, 0.16f, 0.12f));
        }

        return ribbon.Join("Ribbon");
    }

    /// <summary>Lies flat round the origin.</summary>
    private static Mesh Torus(float radius, float thickness)
    {
        const int steps = 10;
        var profile = Enumerable.Range(0, steps + 1).Select(step => MathF.SinCos(MathF.Tau * step / steps));
        return MeshShapes.Lathe("Torus", [.. profile.Select(at => new Vector2(radius - at.Cos * thickness, -at.Sin * thickness))], 20);
    }
}
