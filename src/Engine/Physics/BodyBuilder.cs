using Rollendra.Engine.Physics.Solver;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Makes the solver's body for a <see cref="Rigidbody"/>: a marble if its only solid collider is a sphere and no joint holds it, otherwise
/// a <see cref="LooseBody"/>.
/// </summary>
internal static class BodyBuilder
{
    /// <summary>
    /// Returns the present body if it still fits the colliders. Otherwise, returns a new one that goes on moving as the present one did.
    /// </summary>
    public static MovingBody Build(PhysicsWorld world, Rigidbody owner, BodySettings settings, MovingBody? previous)
    {
        var sphere = owner.IsJointed ? null : FindOnlySphere(owner.Colliders);

        // A loose body has no sphere: it can stay as long as the colliders don't make a marble either.
        var previousSphere = (previous as Ball)?.Solid;
        var body = previousSphere == sphere ? previous : null;
        if (body == null)
        {
            body = sphere != null ? world.AddBall(sphere, settings) : world.AddCrate(settings);
            if (previous != null) body.ContinueFrom(previous);
        }

        try
        {
            AttachColliders(world, owner, body);
        }
        catch
        {
            // If the new body stayed in the solver, it would fall and take the colliders along.
            if (body != previous) world.Remove(body);
            throw;
        }

        if (previous != null && previous != body) world.Remove(previous);
        return body;
    }

    /// <summary>The sphere of a marble, or null if the colliders aren't a single sphere. Triggers don't count.</summary>
    private static Solid? FindOnlySphere(List<Collider> colliders)
    {
        Solid? sphere = null;
        foreach (var collider in colliders)
        {
            if (collider.Solid is not { IsTrigger: false } solid) continue;
            if (sphere != null || solid.Shape is not BallShape) return null;
            sphere = solid;
        }

        return sphere;
    }

    /// <summary>Makes all colliders of a rigidbody parts of its body in the solver.</summary>
    private static void AttachColliders(PhysicsWorld world, Rigidbody owner, MovingBody body)
    {
        body.Parts.Clear();
        foreach (var collider in owner.Colliders)
        {
            if (collider.Solid is not { } solid) continue;
            solid.Body = body;
            body.Parts.Add(new Part(solid, collider.PositionOnBody, collider.RotationOnBody));
            world.SetRigidbody(solid, owner);
            if (body is Ball ball && !solid.IsTrigger) ball.Reshape(collider.PositionOnBody);
        }

        if (body is LooseBody crate) crate.UpdateMass();
    }
}
