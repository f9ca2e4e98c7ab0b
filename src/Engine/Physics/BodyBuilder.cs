using Rollendra.Engine.Physics.Solver;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Makes the solver's body for a <see cref="Rigidbody"/>: a marble if its only solid collider is a sphere and no joint holds it, otherwise
/// a <see cref="LooseBody"/>.
/// </summary>
internal static class BodyBuilder
{
    public static MovingBody Build(PhysicsWorld world, Rigidbody owner, BodySettings settings, MovingBody? before)
    {
        var sphere = owner.IsJointed ? null : OnlySphere(owner.Colliders);
        var body = (before as Ball)?.Solid == sphere ? before : null;
        if (body == null)
        {
            body = sphere != null ? world.AddBall(sphere, settings) : world.AddCrate(settings);
            if (before != null) body.GoOnFrom(before);
        }

        try
        {
            Join(world, owner, body);
        }
        catch
        {
            // If the new body stayed in the solver, it would fall and take the colliders along.
            if (body != before) world.Remove(body);
            throw;
        }

        if (before != null && before != body) world.Remove(before);
        return body;
    }

    /// <summary>The sphere of a marble, or null if the colliders aren't a single sphere. Triggers don't count.</summary>
    private static Solid? OnlySphere(List<Collider> colliders)
    {
        Solid? sphere = null;
        foreach (var collider in colliders)
        {
            if (collider.Solid is not { IsTrigger: false } solid) continue;
            if (sphere != null || solid.Form is not BallForm) return null;
            sphere = solid;
        }

        return sphere;
    }

    private static void Join(PhysicsWorld world, Rigidbody owner, MovingBody body)
    {
        body.Parts.Clear();
        foreach (var collider in owner.Colliders)
        {
            if (collider.Solid is not { } solid) continue;
            solid.Body = body;
            body.Parts.Add(new Part(solid, collider.PlaceOnBody, collider.TurnOnBody));
            world.Describe(solid, owner);
            if (body is Ball && !solid.IsTrigger) ((Ball)body).Reshape(collider.PlaceOnBody);
        }

        if (body is LooseBody crate) crate.Weigh();
    }
}
