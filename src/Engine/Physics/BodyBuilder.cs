using Rollendra.Engine.Physics.Solver;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Creates the solver's body for a <see cref="Rigidbody"/>. It is a <see cref="Ball"/> if its only collider except triggers is a sphere and
/// it has no joints, otherwise a <see cref="LooseBody"/>.
/// </summary>
internal static class BodyBuilder
{
    /// <summary>
    /// Updates the previous body if it still fits the colliders. Otherwise, replaces it by a new one with the same pose and velocity.
    /// </summary>
    public static MovingBody Build(PhysicsWorld world, Rigidbody owner, BodySettings settings, MovingBody? previous)
    {
        var sphere = owner.IsJointed ? null : FindOnlySphere(owner.Colliders);

        var stillFits = previous is Ball ball ? ball.Solid == sphere : sphere == null;
        var body = stillFits ? previous : null;
        if (body == null)
        {
            body = sphere != null ? world.AddBall(sphere, settings) : world.AddLooseBody(settings);
            if (previous != null) body.ContinueFrom(previous);
        }

        try
        {
            AttachColliders(world, owner, body);
        }
        catch
        {
            // Don't leave an incomplete body in the solver. It would fall and move the colliders.
            if (body != previous) world.Remove(body);
            throw;
        }

        if (previous != null && previous != body) world.Remove(previous);
        return body;
    }

    /// <summary>Returns the sphere if it is the only collider that isn't a trigger, otherwise null.</summary>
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

    /// <summary>Attaches the colliders of a rigidbody to its body in the solver.</summary>
    private static void AttachColliders(PhysicsWorld world, Rigidbody owner, MovingBody body)
    {
        body.Parts.Clear();
        foreach (var collider in owner.Colliders)
        {
            if (collider.Solid is not { } solid) continue;
            solid.Body = body;
            body.Parts.Add(new Part(solid, collider.PositionOnBody, collider.RotationOnBody));
            world.SetRigidbody(solid, owner);
            if (body is Ball ball && !solid.IsTrigger) ball.UpdateFromCollider(collider.PositionOnBody);
        }

        if (body is LooseBody looseBody) looseBody.UpdateFromParts();
    }
}
