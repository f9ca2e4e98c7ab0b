namespace Rollendra.Engine.Physics.Solver;

/// <summary>Where a contact or a visit stands.</summary>
public enum TouchPhase
{
    Enter,
    Stay,
    Exit,
}
