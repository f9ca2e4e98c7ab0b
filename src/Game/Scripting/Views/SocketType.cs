namespace Rollendra.Game.Scripting;

/// <summary>Whether links end or start at a socket. Inputs are at the left edge of a panel, and outputs at the right edge.</summary>
public enum SocketType
{
    Input,
    Output,
}
