namespace Rollendra.Engine.Physics.Solver;

/// <summary>Properties of a <see cref="Rigidbody"/> that the solver reads in each step.</summary>
internal sealed class BodySettings
{
    public float Mass = 1;
    public float Drag;
    public float AngularDrag = 0.05f;
    public float MaxSpin = 7;
    public float RollingFriction = 0.03f;
    public BodyConstraints Constraints;
}
