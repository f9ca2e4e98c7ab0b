using System.Numerics;
using Jitter2;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>All ground that moves in the current step.</summary>
internal sealed class MovingGround(World world, SolidIndex tree)
{
    private readonly List<GroundMotion> movingGround = [];

    public void Move(Solid solid, Vector3 position, Quaternion orientation)
    {
        solid.Motion ??= new GroundMotion(solid);
        if (!solid.Motion.IsListed) movingGround.Add(solid.Motion);
        solid.Motion.IsListed = true;
        solid.Motion.MoveTo(position, orientation);
    }

    public void Stop(Solid solid)
    {
        if (solid.Motion == null) return;
        if (solid.Motion.Anchor != null) world.Remove(solid.Motion.Anchor);
        movingGround.Remove(solid.Motion);
        solid.Motion = null;
    }

    /// <summary>
    /// Puts all moving ground at the start of its way through this step. In the search tree it gets a box round its whole way, so that
    /// balls find it at any moment of the step.
    /// </summary>
    public void BeginStep(List<LooseBody> crates, LooseContacts contacts)
    {
        foreach (var ground in movingGround)
        {
            if (!ground.HasNewPose)
            {
                ground.Stop();
                continue;
            }

            var boxAtEnd = ground.Solid.ExactBox;
            var wasAtRest = ground.Speed == 0;
            var carries = ground.BeginStep(PhysicsWorld.StepLength);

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

    /// <summary>Moves all moving ground to where it is when a fraction of the step has passed, 0 to 1.</summary>
    public void MoveToFraction(float fraction)
    {
        foreach (var ground in movingGround) ground.MoveToFraction(fraction);
    }

    /// <summary>Forgets ground that has stood still during this step.</summary>
    public void EndStep()
    {
        for (var i = movingGround.Count - 1; i >= 0; i--)
        {
            movingGround[i].IsListed = movingGround[i].HasNewPose;
            if (movingGround[i].HasNewPose) movingGround[i].EndStep();
            else movingGround.RemoveAt(i);
        }
    }

    /// <summary>The speed of the fastest ground that the ball could meet in this step.</summary>
    public float FindTopSpeedNear(Ball ball)
    {
        var topSpeed = 0f;
        if (movingGround.Count == 0) return topSpeed;

        var margin = new Vector3(ball.Radius + ball.Linear.Length() * PhysicsWorld.StepLength);
        var box = new JBoundingBox(ball.Position - margin, ball.Position + margin);
        foreach (var ground in movingGround)
            if (ground.Speed > topSpeed && !JBoundingBox.Disjoint(ground.Solid.WorldBoundingBox, box)) topSpeed = ground.Speed;
        return topSpeed;
    }
}
