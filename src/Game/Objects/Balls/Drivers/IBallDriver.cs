namespace Rollendra.Game.Objects;

/// <summary>Moves a ball in the direction that its controller wants. Called once per physics step.</summary>
public interface IBallDriver
{
    void OnDriverUpdate(Vector3 direction, Vector3 gravity, bool grounded);
}
