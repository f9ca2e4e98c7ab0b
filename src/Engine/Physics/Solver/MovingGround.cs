using System.Numerics;
using Jitter2;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>Moves static and kinematic solids whose pose was changed, so that they carry and push bodies during the step.</summary>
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

    public void Remove(Solid solid)
    {
        if (solid.Motion == null) return;
        if (solid.Motion.JitterProxy != null) world.Remove(solid.Motion.JitterProxy);
        movingGround.Remove(solid.Motion);
        solid.Motion = null;
    }

    /// <summary>
    /// Moves the ground back to its previous pose and gives it the velocity to reach the new one. Its box in the search tree covers the
    /// whole path, so that balls find it in every substep.
    /// </summary>
    public void BeginStep(List<LooseBody> looseBodies, LooseContacts contacts)
    {
        foreach (var ground in movingGround)
        {
            if (!ground.HasNewPose)
            {
                ground.Stop();
                continue;
            }

            var wasAtRest = ground.Speed == 0;

            // The ground is already at its new pose. BeginStep moves it back to the previous one, unless it teleports.
            var boxAtEnd = ground.Solid.ExactBox;
            var hasTeleported = !ground.BeginStep(PhysicsWorld.StepLength);
            var boxAtStart = ground.Solid.ExactBox;

            // Ground that has never moved is represented by a shared static body in Jitter. Its contacts have to be removed, or the bodies
            // on this ground would stay in the air.
            var hasStaticContacts = wasAtRest && ground.JitterProxy == null;
            if (hasTeleported || hasStaticContacts) contacts.Remove(ground.Solid);

            var hasGrown = ground.Solid.GrowTreeBox(JBoundingBox.CreateMerged(boxAtEnd, boxAtStart));
            if (hasGrown) tree.Update(ground.Solid);
            foreach (var looseBody in looseBodies)
                if (!looseBody.IsAwake && IsNear(looseBody, ground.Solid)) looseBody.Wake();
        }
    }

    private static bool IsNear(LooseBody looseBody, Solid ground)
    {
        foreach (var part in looseBody.Parts)
            if (!JBoundingBox.Disjoint(part.Solid.WorldBoundingBox, ground.WorldBoundingBox)) return true;
        return false;
    }

    /// <summary>Moves the ground to where it is after the given fraction of the step, from 0 to 1.</summary>
    public void MoveToFraction(float fraction)
    {
        foreach (var ground in movingGround) ground.MoveToFraction(fraction);
    }

    /// <summary>Completes the movements. Ground that stood still in this step is removed from the list.</summary>
    public void EndStep()
    {
        for (var i = movingGround.Count - 1; i >= 0; i--)
        {
            movingGround[i].IsListed = movingGround[i].HasNewPose;
            if (movingGround[i].HasNewPose) movingGround[i].EndStep();
            else movingGround.RemoveAt(i);
        }
    }

    /// <summary>Returns the speed of the fastest ground that the ball could touch in this step.</summary>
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
