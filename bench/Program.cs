using Rollendra.Bench;

if (args is ["colours", var file])
{
    Console.WriteLine(Picture.CountColours(file));
    return 0;
}

return 0;
