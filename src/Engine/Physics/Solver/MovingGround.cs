using System.Numerics;
using Jitter2;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>All ground that moves in the current step.</summary>
internal sealed class MovingGround(World world, SolidIndex tree)
{
    private readonly List<GroundMotion> underway = [];

    public void Move(Solid solid, Vector3 position, Quaternion orientation)
    {
        solid.Motion ??= new GroundMotion(solid);
        if (!solid.Motion.IsUnderway) underway.Add(solid.Motion);
        solid.Motion.IsUnderway = true;
        solid.Motion.MoveTo(position, orientation);
    }

    public void Stop(Solid solid)
    {
        if (solid.Motion == null) return;
        if (solid.Motion.Anchor != null) world.Remove(solid.Motion.Anchor);
        underway.Remove(solid.Motion);
        solid.Motion = null;
    }

    /// <summary>
    /// Starts the way of each moving ground through this step. In the search tree it has a box round its whole way, so that balls find it
    /// at any moment of the step.
    /// </summary>
    public void SetOff(List<LooseBody> crates, LooseContacts contacts)
    {
        foreach (var ground in underway)
        {
            if (!ground.Written)
            {
                ground.Rest();
                continue;
            }

            var boxAtEnd = ground.Solid.ExactBox;
            var wasAtRest = ground.Speed == 0;
            var carries = ground.SetOff(PhysicsWorld.StepLength);

            // Crates that lay on the ground until now were in contact with the body that stands for all still ground. That one never moves,
            // so the crates would be left hanging in the air.
            if (!carries || (wasAtRest && ground.Anchor == null)) contacts.Forget(ground.Solid);

            var boxOfWholeWay = JBoundingBox.CreateMerged(boxAtEnd, ground.Solid.ExactBox);
            var hasGrown = ground.Solid.GrowTreeBox(boxOfWholeWay);
            if (hasGrown) tree.Update(ground.Solid);
            foreach (var crate in crates)
                if (!crate.Body.IsActive && IsNear(crate, ground.Solid)) crate.Wake();
        }
    }

    private static bool IsNear(LooseBody crate, Solid ground)
    {
        foreach (var part in crate.Parts)
            if (!JBoundingBox.Disjoint(part.Solid.WorldBoundingBox, ground.WorldBoundingBox)) return true;
        return false;
    }

    /// <param name="fraction">How much of the step will have passed, 0 to 1.</param>
    public void Travel(float fraction)
    {
        foreach (var ground in underway) ground.Travel(fraction);
    }

    public void Arrive()
    {
        for (var i = underway.Count - 1; i >= 0; i--)
        {
            underway[i].IsUnderway = underway[i].Written;
            if (underway[i].Written) underway[i].Arrive();
            else underway.RemoveAt(i);
        }
    }

    public float FindTopSpeedNear(Ball ball)
    {
        var topSpeed = 0f;
        if (underway.Count == 0) return topSpeed;

        var margin = new Vector3(ball.Radius + ball.Linear.Length() * PhysicsWorld.StepLength);
        var box = new JBoundingBox(ball.Position - margin, ball.Position + margin);
        foreach (var ground in underway)
            if (ground.Speed > topSpeed && !JBoundingBox.Disjoint(ground.Solid.WorldBoundingBox, box)) topSpeed = ground.Speed;
        return topSpeed;
    }
}
