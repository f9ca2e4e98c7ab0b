using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>The pieces of a broken ball: they fly apart in its colours, lie still for a moment and fade away.</summary>
public sealed class Shatter : Component
{
    private const float RestTime = 1, FadeTime = 1;

    /// <summary>In seconds. The pieces are half transparent this long after they have begun to fade.</summary>
    private const float HalfFadeTime = 0.2f;

    /// <summary>Opacity of the pieces of a clear ball.</summary>
    private const float ClearOpacity = 0.55f;

    private const float Loudness = 0.7f;

    public float explosionModifier = 1;
    public float velocityModifier = 1;
    public float angularVelocityModifier = 1;
    public AudioClip? breakSound;

    private const float PreparingSeconds = 0.1f;
    private static readonly Vector3 farBelow = Vector3.Down * 1000;
    private static readonly HashSet<string> prepared = [];

    /// <summary>Creates pieces once, out of sight. Without this warm-up, the game would stutter when the first ball breaks.</summary>
    public static void Prepare(string template, Vector3 scale)
    {
        if (!prepared.Add(template)) return;
        var shards = TemplateRegistry.Create(template);
        shards.Transform.Position = farBelow;
        shards.Transform.LocalScale = scale;
        DestroyLater(shards, PreparingSeconds);
    }

    /// <param name="ball">The pieces take over its position, material and outline.</param>
    public void ShatterBall(Vector3 force, Renderer ball, Vector3 velocity, Vector3 angularVelocity)
    {
        Transform.SetPositionAndRotation(ball.Transform.Position, ball.Transform.Rotation);

        // Transparent objects with a texture cast no shadow, so the pieces stay opaque until they fade.
        var material = (ball.SharedMaterial ?? new Material()).Copy();
        if (ball is MarbleRenderer { Look: MarbleLook.Ghost }) material.SetAlpha(ClearOpacity);
        var isOpaque = material.Color.a >= 1;
        material.SetupMaterialWithBlendMode(isOpaque ? MaterialExtensions.Mode.Opaque : MaterialExtensions.Mode.Fade);
        foreach (var shard in GetComponentsInChildren<Rigidbody>())
        {
            shard.GetComponent<MeshRenderer>()!.SharedMaterial = material;

            // Scale each piece, not their parent: below an unevenly scaled parent, the pieces would be distorted as they rotate.
            shard.Transform.LocalScale = ball.Transform.LossyScale;
            Throw(shard, force.Length * explosionModifier);
            shard.Velocity = shard.Velocity + velocity * velocityModifier;
            shard.AngularVelocity = angularVelocity * angularVelocityModifier;
        }

        List<Material> fading = [material];
        if (ball.GetComponentInParent<Outline>() is { } outline) fading.Add(AddCopyOf(outline).FillMaterial);
        fading.DOFade(0, FadeTime).Delayed(RestTime).Eased(Ease.OutCubic).OwnedBy(this)
            .OnStart(() => material.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade))
            .OnComplete(() => DestroyLater(SceneObject));

        // Faint pieces must not hide the transparent things behind them, such as the curtain of a checkpoint.
        this.RunDelayed(RestTime + HalfFadeTime, () => material.SetFloat("_ZWrite", 0));
        if (breakSound != null) Utils.PlayEffect(breakSound!, Transform.Position, Loudness);
    }

    /// <summary>Throws a piece outwards from the ball's middle.</summary>
    private void Throw(Rigidbody shard, float force)
    {
        shard.Transform.LocalPosition = Vector3.Zero;
        shard.Transform.LocalRotation = Quaternion.Identity;
        var outwards = (shard.GetComponent<Collider>()!.Bounds.center - Transform.Position).Normalized;
        shard.AddForceAtPosition(outwards * force, Transform.Position);
    }

    /// <summary>Gives the pieces the same outline as the ball.</summary>
    private Outline AddCopyOf(Outline original)
    {
        var copy = SceneObject.AddComponent<Outline>();
        copy.Mode = original.Mode;
        copy.Width = original.Width;
        copy.Color = original.Color;
        copy.Refresh();
        copy.AutoRefresh = false;
        return copy;
    }
}
