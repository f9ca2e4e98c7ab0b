namespace Rollendra.Game.Blocks;

/// <summary>An attribute that can create a wrapper, which reads and writes several attributes of the same type.</summary>
internal interface IWrappable
{
    IBlockAttribute Wrap(string name, IBlockAttribute[] attributes);
}
