namespace Rollendra.Game.Scripting;

/// <summary>Whether lines enter a socket from the left, or leave it to the right.</summary>
public enum SocketType
{
    Input,
    Output,
}
