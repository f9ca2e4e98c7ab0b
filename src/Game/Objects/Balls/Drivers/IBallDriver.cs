namespace Rollendra.Game.Objects;

/// <summary>Turns the wanted direction of travel into a change of the ball's motion, once in each physics step.</summary>
public interface IBallDriver
{
    void OnDriverUpdate(Vector3 direction, Vector3 gravity, bool grounded);
}
