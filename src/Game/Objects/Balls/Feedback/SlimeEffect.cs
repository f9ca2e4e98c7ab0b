using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Slime that sticks to a ball, one stain for each touch.</summary>
public sealed class SlimeEffect : Effect
{
    /// <summary>Makes a stain, whose mesh has a diameter of 1, slightly larger than the ball, which has one of 2 in local space.</summary>
    private const float StainScale = 2.0325203f;

    public string stainPrefab = "";
    public AudioClip? slimeTouch;
    public float stainDuration = 4;

    private readonly List<SceneObject> stains = [];

    public override void OnAttached(GameEntity entity)
    {
        if (slimeTouch != null) Utils.PlayEffect(slimeTouch!, entity.Transform.Position);
    }

    public override void OnTriggered(GameEntity entity)
    {
        var stain = TemplateRegistry.Create(stainPrefab, entity.Transform);
        stain.Transform.LocalPosition = Vector3.Zero;
        stain.Transform.LocalRotation = RandomRotation();
        stain.Transform.LocalScale = Vector3.One * (StainScale * (entity.Skin?.bodyRadius ?? 1));
        stain.GetComponent<MeshRenderer>()!.Materials.DOFade(0, stainDuration).Eased(Ease.InQuad).OwnedBy(stain);
        DestroyLater(stain, stainDuration);
        stains.Add(stain);
    }

    private static Quaternion RandomRotation()
    {
        // Four normally distributed numbers, normalized, are a random rotation with a uniform distribution.
        Span<float> parts = stackalloc float[4];
        foreach (ref var part in parts) part = RandomNormal();
        return System.Numerics.Quaternion.Normalize(new(parts[0], parts[1], parts[2], parts[3]));
    }

    /// <summary>A normally distributed number, by the Box-Muller transform.</summary>
    private static float RandomNormal()
    {
        // The logarithm of 0 would be infinite, so the random number from 0 up to but not including 1 is subtracted from 1.
        var radius = MathF.Sqrt(-2 * MathF.Log(1 - Random.Shared.NextSingle()));
        return radius * MathF.Cos(MathF.Tau * Random.Shared.NextSingle());
    }

    /// <summary>Destroys the effect. The stains stay on the ball until they have faded out, or until the ball is revived.</summary>
    public override void OnDetached(GameEntity entity)
    {
        entity.QueueRevived(() => stains.ForEach(stain => DestroyLater(stain)));
        DestroyLater(SceneObject);
    }
}
